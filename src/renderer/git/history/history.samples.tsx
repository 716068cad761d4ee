import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { Line } from '../../gallery/line';
import { assignTipRoles, toGraphViewModels } from './commit-graph';
import { GitHistoryList } from './history-view';
import { HoverCardBody } from './hover-card';

export const title = 'History of a repository';

const commit = (
  oid: string,
  parents: string,
  authorName: string,
  subject: string,
  refs: GitLogCommit['refs'] = [],
): GitLogCommit => ({
  ...{
    oid: oid.padEnd(40, '0'),
    parents: parents
      .split(' ')
      .filter(Boolean)
      .map((parent) => parent.padEnd(40, '0')),
  },
  ...{ authorName, authorEmail: '', subject, refs },
  ...{ authoredAt: '2026-05-19T16:52:00+02:00', committedAt: '2026-05-19T16:52:00+02:00' },
});

const HEAD = { name: 'HEAD', kind: 'head' as const };
const MAIN = { name: 'main', kind: 'local_branch' as const };
const FIX = { name: 'fix/seat-hold', kind: 'local_branch' as const };
const PUSHED = { name: 'origin/fix/seat-hold', kind: 'remote_branch' as const };
const BASE = { name: 'origin/main', kind: 'remote_branch' as const };
const RELEASE = { name: 'v2.4', kind: 'tag' as const };

const HISTORY = toGraphViewModels(
  [
    commit('8c21f0a', '5d0e1b7', 'Mira Holt', 'Hold a seat for as long as its payment is open', [HEAD, FIX]),
    commit('f3a9c44', 'b71e2d0 c40d9a1', 'Jonas Ek', 'Merge the tide table', [BASE, MAIN]),
    commit('c40d9a1', '77e0b3f', 'Ines Dahl', 'Read the tide table once, not at every stop'),
    commit('5d0e1b7', '2e8f6c3', 'Mira Holt', 'Prove the double booking with a failing test', [PUSHED]),
    commit('77e0b3f', '19d4aa6', 'Ines Dahl', 'Spring tides close pier 3 for forty minutes'),
    commit('b71e2d0', '2e8f6c3', 'يوسف حداد', 'أوقات الدفع'),
    commit('2e8f6c3', 'e90b5d2 6a1f7c8', 'Jonas Ek', 'Merge refunds in island currency', [RELEASE]),
    commit('6a1f7c8', 'e90b5d2', 'Tomas Vik', 'Round refunds in the passenger’s favour'),
    commit('19d4aa6', 'e90b5d2', 'Ines Dahl', 'Add the tide table of the harbour office'),
    commit('e90b5d2', '', 'Runa Moe', 'Larger letters on the departure board'),
  ],
  assignTipRoles([
    { name: 'fix/seat-hold', oid: '8c21f0a'.padEnd(40, '0') },
    { name: 'origin/fix/seat-hold', oid: '5d0e1b7'.padEnd(40, '0') },
    { name: 'origin/main', oid: 'f3a9c44'.padEnd(40, '0') },
  ]),
);

const PUSHED_BRANCH = toGraphViewModels(
  [commit('4bc1e97', '0fd2e63', 'Tomas Vik', 'Keep times in the harbour’s own zone', [HEAD, FIX, PUSHED])],
  assignTipRoles([
    { name: 'fix/seat-hold', oid: '' },
    { name: 'origin/fix/seat-hold', oid: '' },
  ]),
);

const MANY_LANES = toGraphViewModels(
  [
    commit(
      'a',
      '1 2 3 4 5 6 7 8 9 10 11 12',
      'Jonas Ek',
      'Merge what all twelve islands have asked for since the winter',
    ),
    commit('7', 'b', 'Runa Moe', 'Ring the bell'),
    commit('3', '', 'Ines Dahl', 'Begin anew'),
  ],
  {},
);

const nothing = () => {};

export default function HistorySamples() {
  const [, merge] = HISTORY;
  return (
    <>
      <Panel>
        <GitHistoryList viewModels={HISTORY} hasMore loadingMore={false} onOpen={nothing} onLoadMore={nothing} />
      </Panel>
      <Line label="loading more">
        <Panel>
          <GitHistoryList viewModels={PUSHED_BRANCH} hasMore loadingMore onOpen={nothing} onLoadMore={nothing} />
        </Panel>
      </Line>
      <Line label="many lanes">
        <Panel>
          <GitHistoryList
            viewModels={MANY_LANES}
            hasMore={false}
            loadingMore={false}
            onOpen={nothing}
            onLoadMore={nothing}
          />
        </Panel>
      </Line>
      <Line label="card">
        <div className="border-line rounded-card bg-popover-bg text-normal text-primary w-80 border">
          {merge && <HoverCardBody viewModel={merge} />}
        </div>
      </Line>
    </>
  );
}

const Panel = ({ children }: { children: React.ReactNode }) => (
  <div className="bg-popover-bg rounded-card border-line-faint w-full border">{children}</div>
);
