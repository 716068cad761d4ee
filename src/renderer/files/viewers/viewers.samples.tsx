import { Line } from '../../gallery/line';
import { ImageViewer } from './image-viewer';
import { SavableFile } from './no-preview';
import { makePdf } from './pdf/test-pdf';
import { PdfViewer } from './pdf-viewer';

export const title = 'Attachment viewers';

const A4 = { width: 595, height: 842 };
const PAPER = makePdf([
  { ...A4, text: ['Summer timetable', 'North quay 06:10', 'Tangholm 06:35'] },
  { ...A4, text: ['Winter timetable'] },
]);
const NO_PAPER = new Blob(['damaged']);
const PICTURE = new Blob(
  [
    '<svg xmlns="http://www.w3.org/2000/svg" width="600" height="400"><rect width="600" height="400" fill="#f0b27a"/><path d="M0 240h600v160H0z" fill="#3b6780"/><path d="M180 220h240l-40 50H220z" fill="#fff"/></svg>',
  ],
  { type: 'image/svg+xml' },
);
const [picture, noPicture] = [PICTURE, new Blob(['damaged'], { type: 'image/png' })].map(URL.createObjectURL);

const PLACE = 'border-line-faint bg-popover-bg rounded-card flex h-90 w-80 flex-col overflow-hidden border';

export default function ViewerSamples() {
  return (
    <Line>
      <div className={PLACE}>
        <PdfViewer blob={PAPER} name="timetable.pdf" />
      </div>
      <div className={PLACE}>
        <PdfViewer blob={NO_PAPER} name="letter.pdf" />
      </div>
      <div className={PLACE}>
        <ImageViewer src={picture ?? ''} alt="harbour.svg" />
      </div>
      <div className={PLACE}>
        <ImageViewer src={noPicture ?? ''} alt="pier.png" />
      </div>
      <div className={PLACE}>
        <SavableFile blob={PAPER} name="mails.zip" mimeType="application/zip" />
      </div>
    </Line>
  );
}
