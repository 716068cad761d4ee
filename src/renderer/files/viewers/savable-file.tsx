import { Download } from 'lucide-react';
import { Button } from '../../components/ui/controls/button';
import { formatSize } from '../../components/ui/format-size';
import { saveBlob } from '../../components/ui/save-blob';
import { readableName } from '../readable-name';
import { FileCard } from './file-card';

interface SavableFileProps {
  blob: Blob;
  name: string;
  mimeType: string;
}

/** Describes a file that has no preview, and offers to save it. */
export const SavableFile = ({ blob, name, mimeType }: SavableFileProps) => (
  <FileCard
    name={readableName(name)}
    facts={[`${formatSize(blob.size)} — ${mimeType || 'no preview for this file type.'}`]}
    action={
      <Button icon={Download} onClick={() => saveBlob(blob, name)}>
        Save
      </Button>
    }
  />
);
