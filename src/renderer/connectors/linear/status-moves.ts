import type { IssueDetail } from './linear-answers';

type StateEntry = IssueDetail['stateHistory'][number];

interface StatusMove {
  from: string;
  to: StateEntry;
}

/** State changes that follow each other within this time count as one move. */
const SAME_MOVE_MS = 3_600_000;

/** Returns the moves between states. States in which the issue stayed only briefly are left out. */
export function statusMoves(history: IssueDetail['stateHistory']): StatusMove[] {
  const moves: StatusMove[] = [];
  for (const [index, to] of history.entries()) {
    const before = history[index - 1];
    const last = moves.at(-1);
    if (!before) continue;
    if (last && startOf(to) - startOf(before) < SAME_MOVE_MS) last.to = to;
    else moves.push({ from: before.state.name, to });
  }
  return moves;
}

const startOf = ({ startedAt }: StateEntry) => Date.parse(startedAt ?? '');
