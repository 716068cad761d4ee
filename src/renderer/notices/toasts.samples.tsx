import { Inbox } from 'lucide-react';
import { useState } from 'react';
import type { Toast } from '../store/notices/toasts-slice';
import { ToastItem } from './toast-item';

export const title = 'Toasts';

const nothing = () => {};
const TOASTS: readonly Toast[] = [
  {
    id: 'archived',
    title: 'Archived 1 thread',
    type: 'info',
    actions: [
      { label: 'Undo', onClick: nothing },
      { prefix: 'View archived threads in', label: 'Settings', onClick: nothing },
    ],
  },
  { id: 'saved', title: 'Bug report saved', description: '~/Desktop/report-0521.zip', type: 'info', onClick: nothing },
  {
    id: 'ask',
    title: 'Jonas’s vorn asked you a question',
    description:
      'Which of the two timetables holds in the week before Easter, and who tells the harbour office about it?',
    type: 'info',
    icon: Inbox,
    clampDescription: true,
    actions: [{ label: 'Open inbox', onClick: nothing }],
  },
  { id: 'dropped', title: '2 asks couldn’t be displayed', description: 'Try updating your app.', type: 'warning' },
  { id: 'failed', title: 'The thread could not be renamed.', type: 'error' },
];

export default function ToastSamples() {
  const [toasts, setToasts] = useState(TOASTS);
  return toasts.map((toast) => (
    <div key={toast.id} className="w-full">
      <ToastItem toast={toast} isHeld onDismiss={() => setToasts((all) => all.filter((other) => other !== toast))} />
    </div>
  ));
}
