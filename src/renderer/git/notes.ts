/** What views of a repository say in place of their content. */
export const NOTES = {
  noRepository: 'No git repository in this working directory.',
  noGit: 'Git is not available on this device.',
  noBrowsing: "This device's Vorn version doesn't support browsing git yet.",
  offline: 'Device is offline — refresh to try again.',
  binary: 'Binary file — no diff.',
  unreadableDiff: "Couldn't load this diff.",
};

/** Says why a changed file has come without its patch. */
export const missingPatchNote = (entry: { patchOmitted: boolean } | undefined) =>
  entry?.patchOmitted ? 'Diff too large to display.' : 'No diff available.';
