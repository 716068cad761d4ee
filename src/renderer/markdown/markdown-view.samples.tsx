import { useEffect, useState } from 'react';
import sampleMessage from '../../../resources/sample-message.md?raw';
import { Button } from '../components/ui/controls/button';
import { FileLinkContext } from '../store/file-link';
import { MarkdownSourcesContext } from '../store/markdown-context';
import { MarkdownView } from './markdown-view';
import { sampleOpeners, sampleSources } from './sample-sources';

export const title = 'Markdown';

const PIECE_CHARS = 9;

export default function MarkdownSamples() {
  const [length, setLength] = useState(sampleMessage.length);
  useEffect(() => {
    if (length >= sampleMessage.length) return;
    const timer = setTimeout(() => setLength(length + PIECE_CHARS), 15);
    return () => clearTimeout(timer);
  }, [length]);
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <FileLinkContext value={sampleOpeners}>
        <Button onClick={() => setLength(0)}>Write it again</Button>
        <div className="w-full">
          <MarkdownView text={sampleMessage.slice(0, length)} isGrowing={length < sampleMessage.length} />
        </div>
      </FileLinkContext>
    </MarkdownSourcesContext>
  );
}
