import { useState } from 'react';
import { sampleSources } from '../markdown/sample-sources';
import { MarkdownSourcesContext } from '../store/markdown-context';
import { MarkdownEditor } from './markdown-editor';
import './rich-editor'; // loads the editor before its first use

export const title = 'Descriptions';

const description = `# The booking site
Seats, timetables, refunds, and the printers on the piers. House rules are in the [handbook](https://pier.example/rules), and \`npm test\` comes before any boat.

## Before the summer timetable
- [x] Hold a seat for as long as its payment may take
- [ ] Settle the **holidays**
  - [x] Ascension Day runs the Sunday plan
  - [ ] Whit Monday → ask the harbour
- Files are named <boat-id>.ts

### Who sails when
| Boat | First | Last |
|:-----|------:|------|
| Eider | 06:40 | 21:10 |
| Old Margaret | 08:15 | if she starts |

![Route map](https://pier.example/map.png)

1. Maps come from the harbour office
2. They go back there when they are *wrong*

> Nobody was ever left on an island on purpose.

\`\`\`sh
npm test -- --boat eider
\`\`\`
`;

function Sample({ text }: { text: string }) {
  const [value, setValue] = useState(text);
  return (
    <div className="rounded-card outline-accent w-137.5 focus-within:outline-2 focus-within:outline-offset-8">
      <MarkdownEditor value={value} onChange={setValue} placeholder="Add a description..." />
    </div>
  );
}

export default function MarkdownEditorSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <Sample text={description} />
      <Sample text="" />
    </MarkdownSourcesContext>
  );
}
