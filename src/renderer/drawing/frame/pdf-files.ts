/** What documents can leave out: maps of Asian characters, fonts of symbols, decoders for the images of scans. */
export const FILES = Object.entries(
  import.meta.glob<string>(
    '../../../../node_modules/pdfjs-dist/{cmaps/*.bcmap,standard_fonts/Foxit{Dingbats,Symbol}.pfb,wasm/*.wasm}',
    { query: '?url&no-inline', import: 'default', eager: true },
  ),
);
