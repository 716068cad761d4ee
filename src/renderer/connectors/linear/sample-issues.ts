// Issues for the gallery and for tests.

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();

export const sampleIssue = {
  id: 'SKY-214',
  title: 'Nine guests hold a seat that somebody else sits on',
  url: 'https://example.com/issues/SKY-214',
  status: 'In Progress',
  statusType: 'started',
  priority: { value: 1, name: 'Urgent' },
  assignee: 'Mira Holt',
  labels: ['Bug', 'Guests'],
  description: `Write to all nine before Sunday. Offer the window seats on deck 2; they are free because the heating there hums.

The cause is in <issue id="201">SKY-201</issue>: a hold ends after five minutes, a payment may take fifteen.`,
  createdBy: 'Ada Berg',
  createdAt: hoursAgo(75),
  updatedAt: hoursAgo(2),
  stateHistory: [
    { state: { name: 'Todo', type: 'unstarted' }, startedAt: hoursAgo(75) },
    { state: { name: 'In Progress', type: 'started' }, startedAt: hoursAgo(26) },
  ],
  attachments: [
    { url: 'https://github.com/skerry/booking/pull/409', title: 'Hold a seat for as long as its payment is open' },
  ],
};

export const sampleIssues = [
  sampleIssue,
  {
    id: 'SKY-201',
    title: 'A hold ends before the payment does, and the guest learns of it only on the pier',
    status: 'Todo',
    statusType: 'unstarted',
    priority: { value: 2 },
    labels: ['Payments', 'Seats', 'Sundays'],
    createdAt: hoursAgo(400),
    updatedAt: hoursAgo(90),
  },
  {
    id: 'SKY-96',
    title: 'Say where the dogs may sit',
    status: 'Done',
    statusType: 'completed',
    assignee: 'Jonas Ek',
    createdAt: hoursAgo(2000),
    updatedAt: hoursAgo(300),
  },
];

/** The comments and other details that Linear sends when it is asked for more. */
export const sampleComments = {
  comments: [
    {
      author: { name: 'Ada Berg' },
      body: 'Seven have answered. Six are fine with the humming, one asks for more.',
      createdAt: hoursAgo(5),
    },
    {
      author: { name: 'Jonas Ek' },
      body: 'The other two share the seat now and have asked us not to interfere.',
      createdAt: hoursAgo(2),
    },
  ],
};
