import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { expect, test } from 'vitest';
import { assignTipRoles, type GraphViewModel, renderRowGeometry, toGraphViewModels } from './commit-graph';

const commit = (oid: string, parents: string, refs: GitLogCommit['refs'] = []): GitLogCommit => ({
  oid,
  parents: parents.split(' ').filter(Boolean),
  refs,
  ...{ subject: oid, authorName: '', authorEmail: '', authoredAt: '', committedAt: '' },
});
const local = (name: string) => ({ name, kind: 'local_branch' as const });
const remote = (name: string) => ({ name, kind: 'remote_branch' as const });
const HEAD = { name: 'HEAD', kind: 'head' as const };

/** Returns where each lane leads, and its colour, as in "M1 ref, F2 1". */
const lanesOf = (lanes: GraphViewModel['inputSwimlanes']) =>
  lanes.map(({ id, color }) => `${id} ${short(color)}`).join(', ');
const short = (color = 'none') => color.replace(/var\(--scm-graph-(.*)\)/, '$1');

test('a merged branch runs beside the one it left, each in its colour', () => {
  const tips = [
    { name: 'topic', oid: 'M2' },
    { name: 'origin/topic', oid: 'M2' },
  ];
  const rows = toGraphViewModels(
    [
      commit('M2', 'M1 F2', [HEAD, local('topic'), remote('origin/topic')]),
      commit('F2', 'F1', [local('side')]),
      commit('M1', 'M0'),
      commit('F1', 'M0'),
      commit('M0', ''),
    ],
    assignTipRoles(tips),
  );
  expect(rows.map(({ kind, outputSwimlanes }) => [kind, lanesOf(outputSwimlanes)])).toEqual([
    ['HEAD', 'M1 ref, F2 1'],
    ['node', 'M1 ref, F1 1'],
    ['node', 'M0 ref, F1 1'],
    ['node', 'M0 ref, M0 1'],
    ['node', ''],
  ]);
  expect(rows[0]?.references.map(({ name, color }) => `${name} ${short(color)}`)).toEqual([
    'topic ref',
    'origin/topic remote-ref',
    'HEAD none',
  ]);

  const drawn = rows.map((row) => {
    const { width, paths, circles } = renderRowGeometry(row);
    return { width, dot: `${circles[0]?.cx} ${short(circles[0]?.fill)}`, lines: paths.map(({ d }) => d) };
  });
  expect(drawn).toEqual([
    { width: 33, dot: '11 ref', lines: ['M11 11H11A11 11 0 0 1 22 22', 'M11 11V22'] },
    { width: 33, dot: '22 1', lines: ['M11 0V22', 'M22 0V11', 'M22 11V22'] },
    { width: 33, dot: '11 ref', lines: ['M22 0V22', 'M11 0V11', 'M11 11V22'] },
    { width: 33, dot: '22 1', lines: ['M11 0V22', 'M22 0V11', 'M22 11V22'] },
    { width: 33, dot: '11 ref', lines: ['M22 0A11 11 0 0 1 11 11H11', 'M11 0V11'] },
  ]);
});

test.each([
  { tips: null, roles: {} },
  { tips: ['main'], roles: { current: 'main' } },
  { tips: ['main', 'origin/main'], roles: { current: 'main', remote: 'origin/main' } },
  { tips: ['topic', 'origin/main'], roles: { current: 'topic', base: 'origin/main' } },
  {
    tips: ['topic', 'fork/other', 'origin/main'],
    roles: { current: 'topic', remote: 'fork/other', base: 'origin/main' },
  },
])('what the tips $tips are', ({ tips, roles }) => {
  const assigned = assignTipRoles(tips?.map((name) => ({ name, oid: name })) ?? null);
  const names = Object.entries(assigned).flatMap(([role, tip]) => (tip ? [[role, tip.name]] : []));
  expect(Object.fromEntries(names)).toEqual(roles);
});

test('lanes take the colour of the nearest tip above, and the others take turns', () => {
  const tips = assignTipRoles([
    { name: 'topic', oid: 'top' },
    { name: 'origin/main', oid: 'base' },
  ]);
  const [, , third] = toGraphViewModels(
    [commit('top', 'a base'), commit('a', 'base', [local('topic')]), commit('base', 'z', [remote('origin/main')])],
    tips,
  );
  expect(lanesOf(third?.inputSwimlanes ?? [])).toBe('base ref, base base-ref');
  expect(lanesOf(third?.outputSwimlanes ?? [])).toBe('z base-ref');
  const many = toGraphViewModels([commit('top', 'a b c d e f')], {});
  expect(lanesOf(many[0]?.outputSwimlanes ?? [])).toBe('a 1, b 2, c 3, d 4, e 5, f 1');
});

test('a history that ends beside others keeps its own colour, and all of its dot', () => {
  const [, , root, next] = toGraphViewModels(
    [commit('a', 'root'), commit('b', 'c'), commit('root', ''), commit('alone', ''), commit('c', '')],
    {},
  ).map(renderRowGeometry);
  expect(root?.circles[0]).toMatchObject({ cx: 11, fill: 'var(--scm-graph-1)' });
  expect(root?.paths[0]).toEqual({ d: 'M22 0V6A5 5 0 0 1 17 11H16A5 5 0 0 0 11 16V22', color: 'var(--scm-graph-2)' });
  expect(next).toMatchObject({ width: 33, circles: [{ cx: 22 }] });
});

test('in any history, every lane goes on in the next row', () => {
  for (let seed = 1; seed <= 200; seed++) {
    const rows = toGraphViewModels(randomHistory(seed), {});
    let above = new Map<number, string>();
    for (const [index, row] of rows.entries()) {
      const { paths, circles, width } = renderRowGeometry(row);
      const where = `seed ${seed}, row ${index}`;
      expect(endsAt(paths, 0), where).toEqual(above);
      expect((circles[0]?.cx ?? 0) + 11, where).toBeLessThanOrEqual(width);
      above = endsAt(paths, 22);
      expect(
        [...above.keys()].toSorted((a, b) => a - b),
        where,
      ).toEqual(row.outputSwimlanes.map((_, i) => 11 * (i + 1)));
    }
  }
});

/** Returns the colours of the lines that touch the row's upper or lower edge, by their horizontal places. */
function endsAt(paths: { d: string; color: string }[], y: 0 | 22) {
  const ends = paths.flatMap(({ d, color }) => {
    const points =
      y === 0 ? /^M(\d+) 0/.exec(d) : (/(\d+) 22$/.exec(d) ?? (d.endsWith('V22') && /.*[M ](\d+) \d+V22$/.exec(d)));
    return points ? [[Number(points[1]), color] as const] : [];
  });
  return new Map(ends);
}

test('a commit with thousands of parents has only as many lanes as a panel can show', () => {
  const parents = Array.from({ length: 20_000 }, (_, index) => `p${index}`);
  const [merge, next] = toGraphViewModels([commit('m', parents.join(' ')), commit('p0', 'q')], {}).map(
    renderRowGeometry,
  );
  expect(merge?.paths.length).toBeLessThan(1000);
  expect(next?.width).toBe(merge?.width);
});

/** Returns a history with branches, merges of up to four parents, and some commits without parents. */
function randomHistory(seed: number): GitLogCommit[] {
  let state = seed * 2654435761;
  const random = (below: number) => {
    state = (Math.imul(state, 1103515245) + 12345) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
  return Array.from({ length: 30 }, (_, index) => {
    const count = random(6) === 0 ? 0 : random(4) === 0 ? 2 + random(3) : 1;
    const parents = new Set(Array.from({ length: count }, () => `c${index + 1 + random(8)}`));
    return commit(`c${index}`, [...parents].join(' '));
  });
}
