import type { CitableItem } from '@vorn/gateway-api/markers';
import type { CitationRegistry } from '../citations/citation-context';

// For the gallery and for tests: what the agent can cite there.

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const page = (path: string) => `https://example.com/trail-map/${path}`;

const pullRequest = (number: number, title: string, more: Record<string, unknown>): CitableItem => ({
  kind: 'github_pr',
  id: `example/trail-map#${number}`,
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

const issue = (id: string, title: string, more: Record<string, unknown>): CitableItem => ({
  kind: 'linear',
  id,
  data: { id, title, url: page(`issues/${id}`), createdAt: hoursAgo(900), updatedAt: hoursAgo(30), ...more },
});

const source = (id: string, url: string, title: string, highlight?: string, image?: string): CitableItem => ({
  kind: 'web',
  id,
  data: { cite_id: id, title, url, highlights: highlight ? [highlight] : [], image },
});

const ci = (state: string) => ({ state, total: 3, passed: 2, failed: 0, pending: 1 });

const items = [
  pullRequest(42, 'Draw only the trails in view', {
    ci: ci('pending'),
    comments: 3,
    body: '## Why\n\nThe map drew **all 2,314 trails**, though 61 can be seen. On a phone, the [first map](x) now shows after 0.7 s instead of 4.8 s.',
  }),
  pullRequest(40, 'Keep the huts’ opening times when a phone has no signal, and say how old they are', {
    draft: true,
    ci: ci('failing'),
  }),
  pullRequest(38, 'Say when a hut closes', {
    state: 'closed',
    merged_at: hoursAgo(200),
    ci: ci('passing'),
    comments: 12,
  }),
  pullRequest(35, 'Load every tile at once', { state: 'closed', closed_at: hoursAgo(30), user: null }),
  issue('MAP-17', 'Show which trails close in autumn', {
    status: 'In Progress',
    statusType: 'started',
    priority: { value: 2 },
    assignee: 'Noor Haddad',
    labels: ['Map', 'Autumn', 'Huts', 'Data'],
  }),
  issue('MAP-4', 'Paths that cross a border end there, and hikers think that they have to turn around', {
    status: 'Todo',
    statusType: 'unstarted',
    priority: { value: 1 },
  }),
  issue('MAP-105', 'Print the map', { status: 'Done', statusType: 'completed', assignee: 'Robin Maas' }),
  source(
    'web:1',
    'https://tides.example/autumn',
    'Opening times of mountain huts in autumn',
    'Most huts above 2,000 m close between the last week of September and mid-October. Winter rooms stay open all year, but have neither food nor heating.',
    'https://tides.example/hut.jpg',
  ),
  source('web:2', 'https://docs.python.org/3/library/bisect.html', 'bisect — Array bisection algorithm'),
  source('web:3', 'https://en.wikipedia.org/wiki/R-tree', 'R-tree', 'R-trees index things by where they lie.'),
  source('web:4', 'https://nasa.gov', ''),
];

export const sampleRegistry: CitationRegistry = new Map(items.map((item) => [item.id, item]));
