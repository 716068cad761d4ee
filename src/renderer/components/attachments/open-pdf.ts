import { GlobalWorkerOptions, getDocument } from 'pdfjs-dist';
import workerUrl from 'pdfjs-dist/build/pdf.worker.min.mjs?url';
import jbig2Url from 'pdfjs-dist/wasm/jbig2.wasm?url';
import openjpegUrl from 'pdfjs-dist/wasm/openjpeg.wasm?url';
import qcmsUrl from 'pdfjs-dist/wasm/qcms_bg.wasm?url';

GlobalWorkerOptions.workerSrc = workerUrl;

/** Decoders for the image formats of scanned pages. */
const DECODERS = new Map([
  ['jbig2.wasm', jbig2Url],
  ['openjpeg.wasm', openjpegUrl],
  ['qcms_bg.wasm', qcmsUrl],
]);

class Decoders {
  async fetch({ filename }: { filename: string }) {
    const url = DECODERS.get(filename);
    if (!url) throw new Error(`There is no ${filename} here.`);
    return new Uint8Array(await (await fetch(url)).arrayBuffer());
  }
}

/** Opens a PDF. The caller must destroy the returned task. `bytes` can't be used afterwards. */
export const openPdf = (bytes: Uint8Array) =>
  getDocument({ data: bytes, BinaryDataFactory: Decoders, useWorkerFetch: false, enableHWA: true });
