/*
 * Opens each reference in turn with the `open` tool, except for the picture, which is stored as a
 * blob first and opened by the gateway's own call.
 */
import type { Conversation, Scenario } from './conversation';
import { addPicture } from './message-with-everything';

const PICTURE = 'picture';

/** Opens files and folders that the message names beside the thread; without any, the thread's folder and a picture. */
export const openThings: Scenario = async (conversation) => {
  // The first word is dropped as the scenario's name, so `open . picture` leaves `.` and
  // `picture`.
  const [, ...named] = conversation.message.trim().split(/\s+/);
  for (const reference of named.length > 0 ? named : ['.', PICTURE]) {
    if (reference === PICTURE) await openPicture(conversation);
    else await conversation.callTool('open', { reference }, `Have a look at \`${reference}\`.`);
  }
  await conversation.say('It stands beside our conversation.');
};

/**
 * The picture is new on each call, so its target carries the blob id just returned.
 */
async function openPicture(conversation: Conversation) {
  const { blob_id, name, mime_type } = await addPicture(conversation.place);
  await conversation.callOwnTool('open', { reference: name }, 'And this is a picture.', () => ({
    outcome: 'success',
    text: 'Opened.',
    metadata: { type: 'open', target: { kind: 'blob', blob_id, name, mime_type } },
  }));
}
