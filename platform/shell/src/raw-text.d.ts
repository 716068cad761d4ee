/** For imports with this suffix, the bundler returns the text of the file. */
declare module '*?raw' {
  const text: string;
  export default text;
}
