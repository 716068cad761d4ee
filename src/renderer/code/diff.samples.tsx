/*
 * Shows three diffs one below the other: one worked out from two texts, and two given as patches,
 * a plain one and one of a merge conflict. The texts are built once when the module loads.
 */
import { DiffBlock } from './diff-block';
import { PatchBlock } from './patch-block';

export const title = 'Diffs';

const rest = Array.from({ length: 12 }, (_, index) => `export const seat${index + 1} = hold(${index + 1});\n`).join('');
const BEFORE = `import { hold } from './hold';\n\nconst HOLD_MS = 60_000;\n${rest}`;
/**
 * Ten unchanged lines lie between the two changes, `seat1` to `seat10`. With `CONTEXT_LINES` of 4
 * on both sides, 2 are left over, just enough for a gap.
 */
const AFTER = BEFORE.replace('60_000', '10 * 60_000').replace('hold(11)', "hold(11, { reason: 'payment' })");

const HEADER = 'diff --git a/src/seats.ts b/src/seats.ts\n--- a/src/seats.ts\n+++ b/src/seats.ts\n';
const PATCH = `${HEADER}@@ -12,6 +12,7 @@ import { seats } from './store';
 
 /** How long a seat waits for its payment. */
-const HOLD_MS = 60_000;
+const MINUTE = 60_000;
+const HOLD_MS = 10 * MINUTE;
 
 export async function hold(seat: Seat) {
   if (await seats.isTaken(seat.id)) throw new Error(\`Seat \${seat.id} is taken.\`);
@@ -140,2 +141,2 @@ export function free(seat: Seat) {
 }
-export default hold;
\\ No newline at end of file
+export default hold;
`;
/**
 * A merge has a column of signs for each parent: "++" is new to both, " +" is missing only in the
 * second.
 */
const MERGE = `diff --cc src/seats.ts
@@@ -3,1 -3,1 +3,5 @@@
++<<<<<<< HEAD
 +const HOLD_MS = 60_000;
++=======
+ const HOLD_MS = 90_000;
++>>>>>>> payment
`;

export default function DiffSamples() {
  return [
    <DiffBlock key="two texts" name="seats.ts" oldString={BEFORE} newString={AFTER} expandable />,
    <PatchBlock key="patch" name="seats.ts" patch={PATCH} />,
    <PatchBlock key="merge" name="seats.ts" patch={MERGE} />,
  ].map((diff) => (
    <div key={diff.key} className="rounded-large border-line-faint bg-popover-bg w-full overflow-hidden border">
      {diff}
    </div>
  ));
}
