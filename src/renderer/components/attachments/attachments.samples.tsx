import { Line } from '../../gallery/line';
import { AttachmentCard } from './attachment-card';

export const title = 'Attachments';

const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="600" height="400"><rect width="600" height="400" fill="#f0b27a"/><path d="M0 240h600v160H0z" fill="#3b6780"/><path d="M180 220h240l-40 50H220z" fill="#fff"/></svg>',
)}`;

const remove = () => {};

export default function AttachmentSamples() {
  return (
    <>
      <Line>
        <AttachmentCard kind="image" src={PICTURE} alt="harbour.jpg" onRemove={remove} />
        <AttachmentCard kind="image" src={PICTURE} uploadStatus={{ status: 'uploading' }} onRemove={remove} />
        <AttachmentCard
          kind="image"
          src={PICTURE}
          uploadStatus={{ status: 'failed', error: 'The connection broke' }}
          onRetry={() => {}}
          onRemove={remove}
        />
        <AttachmentCard kind="image" src={PICTURE} uploadStatus={{ status: 'failed', error: 'Too large' }} />
      </Line>
      <Line>
        <AttachmentCard kind="image" src="" />
        <AttachmentCard kind="image" src="" uploadStatus={{ status: 'uploading' }} onRemove={remove} />
        <AttachmentCard kind="paste" index={1} text="Dear all, the office is closed on Friday." onRemove={remove} />
        <AttachmentCard kind="file" name="report.docx" subtitle="45.8 KB" onRemove={remove} />
      </Line>
      <Line label="in messages">
        <AttachmentCard kind="image" src={PICTURE} compact />
        <AttachmentCard kind="paste" index={2} text="npm test" compact />
        <AttachmentCard kind="file" name="report.docx" compact />
      </Line>
    </>
  );
}
