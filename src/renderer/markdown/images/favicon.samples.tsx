import { Line } from '../../gallery/line';
import { MarkdownSourcesContext } from '../../store/markdown-context';
import { sampleSources } from '../sample-sources';
import { Favicon } from './favicon';

export const title = 'Site icons';

const SIZES = [11, 14, 16, 24, 32];
const SITES = ['https://tides.example', 'https://docs.python.org', 'https://en.wikipedia.org', 'https://nasa.gov'];

export default function FaviconSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      {SITES.map((url) => (
        <Line key={url}>
          {SIZES.map((size) => (
            <Favicon key={size} url={url} size={size} />
          ))}
        </Line>
      ))}
    </MarkdownSourcesContext>
  );
}
