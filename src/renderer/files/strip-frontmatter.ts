/** Returns a markdown text without the block of data that it may begin with. */
export const stripFrontmatter = (text: string) => text.replace(/^---\n(?:[^\n]*\n)*?---(?:\n|$)/, '');
