import sampleMessage from '../../../../resources/sample-message.md?raw';
import type { Scenario } from './conversation';

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="400" viewBox="0 0 1200 400">
  <rect width="1200" height="400" fill="#d9d4c7"/><circle cx="850" cy="130" r="60" fill="#df6604"/>
  <path d="M0 330 320 170 570 310 760 220 1200 370V400H0Z" fill="#484847"/></svg>`;

/** A long answer with all that text can hold. The picture in it is stored first. */
export const messageWithEverything: Scenario = async (conversation) => {
  const { blobs, userId } = conversation.place;
  const bytes = (async function* () {
    yield new TextEncoder().encode(PICTURE);
  })();
  const { blob_id } = await blobs.add(userId, 'coast.svg', 'image/svg+xml', bytes);
  await conversation.say(sampleMessage.replace(/(?<=⟦blob:)[^⟧]+/, blob_id));
};
