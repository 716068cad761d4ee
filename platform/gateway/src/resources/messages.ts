import { Fields, isFlag, isList, isListOf, isObject, isText, isUuid } from '../server/fields';
import { GatewayError } from '../server/gateway-error';
import type { Caller } from '../server/sign-ins';
import type { BlobRef, Blobs } from './blobs';
import { needModel } from './models';
import type { ReasoningPin, Thread } from './threads';

/** A message of a user. The event that records it has the same id. */
export interface Message {
  id: string;
  text: string;
  attachments: readonly { name: string; path: string | null; text: string | null }[];
  images: readonly BlobRef[];
  /** Threads and to-dos that the agent reads before it answers. Missing in messages queued by older versions. */
  extra_task_ids?: readonly string[];
  extra_todo_ids?: readonly string[];
  sender_device_id: string;
}

/** Reads a message from a request. `newId` is for clients that send no id. */
export function readMessage(body: Fields, { userId, deviceId }: Caller, blobs: Blobs, newId: () => string): Message {
  return {
    id: body.get('client_event_id', isUuid) ?? newId(),
    text: body.need('prompt', isText),
    ...readFiles(body, userId, blobs),
    extra_task_ids: body.get('extra_task_ids', isListOf(isUuid)) ?? [],
    extra_todo_ids: body.get('extra_todo_ids', isListOf(isUuid)) ?? [],
    sender_device_id: deviceId,
  };
}

/** Reads attached files. Clients only upload images, so every uploaded file is one. */
export function readFiles(body: Fields, userId: string, blobs: Blobs): Pick<Message, 'attachments' | 'images'> {
  const files = (body.get('files', isList) ?? []).map(
    (file) => new Fields(file, ['kind', 'name', 'blob_id', 'text', 'path', 'size', 'mime_type']),
  );
  const isUploaded = (file: Fields) => file.get('kind', isText) === 'blob';
  return {
    attachments: files.filter((file) => !isUploaded(file)).map(readAttachment),
    images: files.filter(isUploaded).map((file) => blobs.get(userId, file.need('blob_id', isUuid))),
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

/** Reads `model_selection` and returns the changes for the thread. */
export function readModelSelection(body: Fields, pins: Thread['reasoning_by_model'] = {}): Partial<Thread> {
  const selection = body.get('model_selection', isModelSelection);
  if (selection === null) return {};
  if (selection === 'auto') return { model_auto: true };
  const model = new Fields(selection, ['id', 'thinking']);
  const id = needModel(model.need('id', isText)).model_id;
  const thinking = new Fields(model.get('thinking', isObject) ?? {}, ['enabled', 'effort', 'pro']);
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
