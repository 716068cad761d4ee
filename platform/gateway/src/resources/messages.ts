import { randomUUID } from 'node:crypto';
import { Fields, isFlag, isList, isObject, isText, isUuid } from '../frame/fields';
import { GatewayError } from '../frame/gateway-error';
import type { ReasoningPin, Thread } from './threads';

/** What a user wrote. Its id becomes that of the event which records it. */
export interface Message {
  id: string;
  text: string;
  attachments: readonly { name: string; path: string | null; text: string | null }[];
  images: readonly object[];
  sender_device_id: string;
}

export function readMessage(body: Fields, deviceId: string): Message {
  return {
    id: body.get('client_event_id', isUuid) ?? randomUUID(),
    text: body.need('prompt', isText),
    ...readFiles(body),
    sender_device_id: deviceId,
  };
}

export function readFiles(body: Fields): Pick<Message, 'attachments' | 'images'> {
  return {
    attachments: (body.get('files', isList) ?? []).map((file) => readAttachment(new Fields(file))),
    images: [],
  };
}

function readAttachment(file: Fields) {
  const kind = file.need('kind', isText);
  if (kind !== 'paste' && kind !== 'ref') {
    throw new GatewayError(400, 'INVALID_REQUEST', `Files of the kind "${kind}" can't be attached.`);
  }
  return { name: file.need('name', isText), path: file.get('path', isText), text: file.get('text', isText) };
}

const isModelSelection = (value: unknown) => value === 'auto' || isObject(value);

/** What the member `model_selection` changes in a thread. */
export function readModelSelection(body: Fields, pins: Thread['reasoning_by_model'] = {}): Partial<Thread> {
  const selection = body.get('model_selection', isModelSelection);
  if (selection === null) return {};
  if (selection === 'auto') return { model_auto: true };
  const model = new Fields(selection);
  const id = model.need('id', isText);
  const thinking = new Fields(model.get('thinking', isObject) ?? {});
  const pin: ReasoningPin = {
    enable_thinking: thinking.get('enabled', isFlag) ?? false,
    reasoning_effort: thinking.get('effort', isText),
    reasoning_pro: thinking.get('pro', isFlag) ?? false,
  };
  return {
    model_id: id,
    model_auto: false,
    enable_thinking: pin.enable_thinking,
    reasoning_effort: pin.reasoning_effort,
    reasoning_by_model: { ...pins, [id]: pin },
  };
}
