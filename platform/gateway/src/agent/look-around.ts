/*
 * Lists the working folder with one tool call and answers with a short extract, or says why it
 * can't.
 */
import type { Scenario } from './conversation';

const SHOWN_NAMES = 8;

/** Looks at the folder in which the thread works. Answers messages that name no scenario. */
export const lookAround: Scenario = async (conversation) => {
  const { device } = conversation;
  if (!device) {
    await conversation.say(
      "None of your devices is connected, so I can't look at any files. Start the application where I should work.",
    );
    return;
  }
  const listing = await conversation.callTool('list_files', { path: '.' }, 'Let me look at the folder first.');
  if (listing.outcome !== 'success') {
    await conversation.say(`That did not work. ${listing.text}`);
    return;
  }
  // Splitting an empty text still gives one empty string; the filter drops it, so that an empty
  // folder counts as zero names.
  const names = listing.text.split('\n').filter(Boolean);
  const shown = names.slice(0, SHOWN_NAMES).map((name) => `- \`${name}\``);
  // With 11 names, 8 are shown and this adds `and 3 more.`; with 8 or fewer it stays empty.
  const more = names.length > shown.length ? `\n\nand ${names.length - shown.length} more.` : '';
  await conversation.say(
    names.length === 0
      ? `I see no files in the folder on **${device.hostname}**.`
      : `On **${device.hostname}** I found:\n\n${shown.join('\n')}${more}`,
  );
};
