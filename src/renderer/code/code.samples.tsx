import { CodeBlock } from './code-block';
import { DiagramBlock } from './diagram-block';
import { HighlightedCodeBlock } from './highlighted-code-block';

export const title = 'Code';

const CODE = `/** How long a seat waits for its payment. */
const HOLD_MS = 10 * 60_000;

export async function hold(seat: Seat, reason = 'payment') {
  if (await seats.isTaken(seat.id)) throw new Error(\`Seat \${seat.id} is taken.\`);
  return seats.keep(seat.id, { until: Date.now() + HOLD_MS, reason });
}`;

const DIAGRAM = `graph LR
  Chosen --> Held
  Held -->|paid| Sold
  Held -->|too late| Free`;

export default function CodeSamples() {
  return (
    <>
      <div className="w-full">
        <CodeBlock language="typescript">{CODE}</CodeBlock>
        <CodeBlock>npm run seats -- --free</CodeBlock>
        <DiagramBlock code={DIAGRAM} fallback={<CodeBlock language="mermaid">{DIAGRAM}</CodeBlock>} />
      </div>
      <div className="rounded-large bg-popover-bg w-full">
        <HighlightedCodeBlock filename="hold.ts" contents={CODE} lineNumbers />
      </div>
    </>
  );
}
