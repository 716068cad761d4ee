import type { Citable } from '@vorn/client-core/integrations/references-slice';

// Things that the agent cites in the gallery and in tests.

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const page = (path: string) => `https://example.com/harbour/${path}`;

const pullRequest = (number: number, title: string, more: Record<string, unknown>): Citable => ({
  kind: 'github_pr',
  id: `harbour/map#${number}`,
  data: {
    number,
    title,
    html_url: page(`pull/${number}`),
    state: 'open',
    created_at: hoursAgo(50),
    user: { login: 'robin-maas' },
    ...more,
  },
});

const issue = (id: string, title: string, more: Record<string, unknown>): Citable => ({
  kind: 'linear',
  id,
  data: { id, title, url: page(`issues/${id}`), createdAt: hoursAgo(900), updatedAt: hoursAgo(30), ...more },
});

const source = (id: string, url: string, title: string, highlight?: string, image?: string): Citable => ({
  kind: 'web',
  id,
  data: { cite_id: id, title, url, highlights: highlight ? [highlight] : [], image },
});

const ci = (state: string) => ({ state, total: 3, passed: 2, failed: 0, pending: 1 });

export const sampleReferences: readonly Citable[] = [
  pullRequest(128, 'Read the tide tables in metres', {
    ci: ci('pending'),
    comments: 3,
    body: '## Why\n\nThe map took **feet for metres**, so every low tide was drawn too deep. The [old boards](x) at the pier were right all along.',
  }),
  pullRequest(126, 'Keep the last tides when the harbour office does not answer, and say how old they are', {
    draft: true,
    ci: ci('failing'),
  }),
  pullRequest(121, 'Say when a berth falls dry', {
    state: 'closed',
    merged_at: hoursAgo(200),
    ci: ci('passing'),
    comments: 12,
  }),
  pullRequest(119, 'Load every chart at once', { state: 'closed', closed_at: hoursAgo(30), user: null }),
  issue('HAR-42', 'Low tides are drawn too deep', {
    status: 'In Progress',
    statusType: 'started',
    priority: { value: 2 },
    assignee: 'Noor Haddad',
    labels: ['Map', 'Tides', 'Pier', 'Data'],
  }),
  issue('HAR-7', 'Boats that leave the chart stop at its edge, and their crews think that they ran aground', {
    status: 'Todo',
    statusType: 'unstarted',
    priority: { value: 1 },
  }),
  issue('HAR-105', 'Print the tide table', { status: 'Done', statusType: 'completed', assignee: 'Robin Maas' }),
  source(
    'web:1',
    'https://tides.example/tables',
    'Tide tables of the hydrographic office',
    'Heights are given in metres above the lowest tide of the year. Tables printed before 2019 give them in feet, and small harbours may still hand those out.',
    'https://tides.example/pier.jpg',
  ),
  source('web:2', 'https://docs.python.org/3/library/bisect.html', 'bisect — Array bisection algorithm'),
  source(
    'web:3',
    'https://en.wikipedia.org/wiki/Tide_gauge',
    'Tide gauge',
    'A gauge measures how high the water stands.',
  ),
  source('web:4', 'https://nasa.gov', ''),
];
