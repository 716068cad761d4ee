import { AnnouncedEntry } from './changelog-announcement';

export const title = 'What’s new';

const ENTRIES = [
  {
    title: 'Threads can wait for a device',
    body: 'Close the laptop and walk to the pier. The agent waits until the harbour server is back, then goes on.',
    tryPrompt: 'Wait for the harbour server, then count the seats.',
  },
  { title: 'Say it while you think of it', body: 'Messages that you send while the agent works wait in a queue.' },
];

export default function AnnouncedEntrySamples() {
  return (
    <div className="bg-surface-modal rounded-card w-full px-6 pb-6">
      {ENTRIES.map((entry) => (
        <AnnouncedEntry key={entry.title} entry={{ imagePath: null, tryPrompt: null, ...entry }} onTry={() => {}} />
      ))}
    </div>
  );
}
