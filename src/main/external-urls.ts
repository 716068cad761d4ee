/** Whether an address may go to the user's browser: what a page shows may come from anywhere. */
export function isAllowedExternalUrl(input: string): boolean {
  return URL.canParse(input) && ['http:', 'https:'].includes(new URL(input).protocol);
}
