import type { IssueDetail } from './issue-detail';

type StateEntry = IssueDetail['stateHistory'][number];

interface StatusMove {
  from: string;
  to: StateEntry;
}

/** What follows within it belongs to the same move. */
const SAME_MOVE_MS = 3_600_000;

/** From one state to another, by way of those that the issue was in only briefly. */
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
