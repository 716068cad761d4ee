/*
 * Builds Linear calls with issues of one team. `issue` expands a short row into a full record,
 * looking up the status and the priority's name in the two tables above it. `askLinear` puts the
 * rows into a list, takes the issue that is read from `outsideItem`, and then plays one more issue
 * twice: as it is created and as it is changed.
 */
import { outsideItem } from '../../resources/outside-world';
import type { PlayedCall } from '../played-calls';
import { ask, DAY, HOUR, timesBefore } from './answer';

const statuses = {
  backlog: { status: 'Backlog', statusType: 'backlog' },
  todo: { status: 'Todo', statusType: 'unstarted' },
  progress: { status: 'In Progress', statusType: 'started' },
  done: { status: 'Done', statusType: 'completed' },
};
/**
 * The position is the priority's value, so the order must stay: 1 gives "Urgent", 4 gives "Low"
 * and 0 gives "No priority".
 */
const priorities = ['No priority', 'Urgent', 'High', 'Medium', 'Low'];

interface Row {
  id: string;
  title: string;
  status: keyof typeof statuses;
  priority: number;
  assignee?: string;
  labels?: readonly string[];
  /**
   * Time since the creation. The last update is placed at a fifth of it: an issue of 60 days was
   * updated 12 days ago.
   */
  age: number;
}

function issue(now: number, { id, title, status, priority, assignee, labels = [], age }: Row) {
  return {
    id,
    title,
    url: `https://example.com/issues/${id}`,
    ...statuses[status],
    priority: { value: priority, name: priorities[priority] },
    assignee,
    labels,
    createdAt: timesBefore(now)(age),
    updatedAt: timesBefore(now)(age / 5),
  };
}

const closedTrails: Row = {
  id: 'MAP-17',
  title: 'Show which trails close in autumn',
  status: 'progress',
  priority: 2,
  assignee: 'Noor Haddad',
  labels: ['Map', 'Autumn'],
  age: 44 * DAY,
};
/**
 * Together, the rows cover the four statuses and the five priorities, and include issues without
 * assignee or labels.
 */
const rows: readonly Row[] = [
  {
    id: 'MAP-214',
    title: 'Nine hikers stood before a bridge that only the map knows',
    status: 'progress',
    priority: 1,
    assignee: 'Robin Maas',
    labels: ['Bug', 'Hikers', 'Bridges'],
    age: 3 * DAY,
  },
  closedTrails,
  { id: 'MAP-98', title: 'The ferry is drawn as a very flat trail', status: 'todo', priority: 3, age: 60 * DAY },
  {
    id: 'MAP-187',
    title: 'Say “hut” and not “point of interest”',
    status: 'backlog',
    priority: 4,
    assignee: 'Ida Lund',
    labels: ['Words'],
    age: 80 * DAY,
  },
  { id: 'MAP-61', title: 'Print a map that survives rain', status: 'done', priority: 0, age: 120 * DAY },
];

export function askLinear(now: number): PlayedCall[] {
  // Has no assignee yet. The second save spreads it and then overrides status and assignee, so the
  // id, title and dates stay the same in both answers.
  const bridge = {
    ...issue(now, { id: 'MAP-219', title: 'Ask the bridge', status: 'todo', priority: 1, age: HOUR }),
    description: 'Somebody has to go there and look.',
  };
  return [
    ask(
      'linear_list_issues',
      { team: 'Trail map', query: 'map', limit: 25 },
      { issues: rows.map((row) => issue(now, row)), hasNextPage: true },
    ),
    ask('linear_get_issue', { id: 'MAP-17' }, outsideItem('MAP-17').data),
    ask('linear_save_issue', { title: 'Ask the bridge', team: 'Trail map' }, bridge),
    ask(
      'linear_save_issue',
      { id: 'MAP-219', assignee: 'me' },
      { ...bridge, ...statuses.progress, assignee: 'Robin Maas' },
    ),
  ];
}
