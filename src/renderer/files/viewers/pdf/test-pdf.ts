interface TestPage {
  width: number;
  height: number;
  /** One line each. */
  text: readonly string[];
}

/** Makes a document with a few words on each page, for tests and samples. */
export function makePdf(pages: readonly TestPage[]): Blob {
  const idOf = (index: number) => 4 + 2 * index;
  return joinPdf([
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, index) => `${idOf(index)} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    ...pages.flatMap(({ width, height, text }, index) => {
      const content = `BT /F 12 Tf 14 TL 40 ${height - 50} Td ${text.map((line) => `(${line}) Tj T*`).join(' ')} ET`;
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width} ${height}]/Resources<</Font<</F 3 0 R>>>>/Contents ${idOf(index) + 1} 0 R>>`,
        `<</Length ${content.length}>>stream\n${content}\nendstream`,
      ];
    }),
  ]);
}

/** Makes a document of these objects. The first one is the catalogue. */
export function joinPdf(objects: readonly string[]): Blob {
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const size = objects.length + 1;
  const xref = `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}`;
  return new Blob([`${file}${xref}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`], {
    type: 'application/pdf',
  });
}
