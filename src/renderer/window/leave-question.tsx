import type { LeaveRequest } from '@vorn/shared/bridge';
import { ChevronRight } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { DialogButtons } from '../components/ui/dialogs/dialog-buttons';
import { Modal } from '../components/ui/dialogs/modal';
import { boundAppStore } from '../store/bound-app-store';
import { onSaveExpected } from '../store/files/editing/editor-sessions';
import { getEnvironment } from '../store/gateway/environment';
import { afterLastSaves } from '../store/leaving/last-saves';
import { type UnsavedWork, unsavedWork } from '../store/leaving/unsaved-work';

type Way = Exclude<LeaveRequest['way'], 'end'>;

const WORDS: Record<Way, [title: string, action: string]> = {
  close: ['Close the window?', 'Close anyway'],
  reload: ['Reload the window?', 'Reload anyway'],
  quit: ['Quit Vorn?', 'Quit anyway'],
  restart: ['Restart Vorn?', 'Restart anyway'],
  signOut: ['Sign out?', 'Sign out anyway'],
};

/** Asks before the user leaves the window with something that is not saved. What saves itself is saved first. */
export function LeaveQuestion() {
  const [way, setWay] = useState<Way | null>(null);
  /**
   * Whether the user leaves. Until the window is gone, the dialog stays and keeps them from writing more. While another
   * window asks, they can still change their mind.
   */
  const [isLeaving, setIsLeaving] = useState(false);
  const hasAgreed = useRef(false);
  const decide = (leaves: boolean) => {
    hasAgreed.current = leaves;
    setIsLeaving(leaves);
    if (!leaves) setWay(null);
    desktopBridge.answerLeaving(leaves ? 'leaves' : 'stays');
  };

  useEffect(() => {
    const refuse = (event: BeforeUnloadEvent) => {
      if (!hasAgreed.current && unsavedWork().length > 0) event.preventDefault();
    };
    addEventListener('beforeunload', refuse);
    const stops = [
      desktopBridge.onLeaving(async ({ way, environment }) => {
        desktopBridge.answerLeaving('listens');
        const isMeant = environment === undefined || environment === getEnvironment();
        // Editors write down their latest text in this event.
        const isFree = dispatchEvent(new Event('beforeunload', { cancelable: true }));
        if (isMeant && !isFree) await new Promise<void>(afterLastSaves);
        if (way === 'end' || !isMeant || hasAgreed.current || unsavedWork().length === 0)
          return desktopBridge.answerLeaving('leaves');
        setWay(way);
        desktopBridge.answerLeaving('asks');
      }),
      desktopBridge.onStaying(() => {
        hasAgreed.current = false;
        setIsLeaving(false);
        setWay(null);
      }),
    ];
    desktopBridge.answerLeaving('listens');
    return () => {
      removeEventListener('beforeunload', refuse);
      for (const stop of stops) stop();
    };
  }, []);
  return way && <LeaveDialog way={way} isLeaving={isLeaving} onDecide={decide} />;
}

interface LeaveDialogProps {
  way: Way;
  isLeaving: boolean;
  onDecide(leaves: boolean): void;
}

function LeaveDialog({ way, isLeaving, onDecide }: LeaveDialogProps) {
  const work = useUnsavedWork(() => isLeaving || onDecide(true));
  const [title, action] = WORDS[way];
  const stay = () => onDecide(false);
  const show = ({ show }: UnsavedWork) => {
    stay();
    show?.();
  };
  return (
    <Modal width={440} title={title} onClose={stay}>
      <p className="text-dim text-normal pt-1.5 pb-3">What you wrote here is not saved or sent, and would be lost:</p>
      <ul className="scroll-mask-y -mx-2 max-h-[40vh] overflow-y-auto">
        {work.map((one, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have no state
          <li key={index}>
            <button
              type="button"
              disabled={!one.show}
              onClick={() => show(one)}
              className="rounded-large duration-hover enabled:hover:bg-surface-hover flex w-full items-center gap-2 px-2 py-1.5 text-left transition-colors"
            >
              <span className="min-w-0 flex-1">
                <bdi className="text-normal text-highlight block truncate">{one.text || one.place}</bdi>
                {one.text && <bdi className="text-small text-dim block truncate">{one.place}</bdi>}
              </span>
              {one.show && <ChevronRight size={14} className="text-dim shrink-0" />}
            </button>
          </li>
        ))}
      </ul>
      <DialogButtons>
        <Button className="text-error-ink!" busy={isLeaving} onClick={() => onDecide(true)}>
          {action}
        </Button>
        <Button variant="primary" hotkey="esc" onClick={stay}>
          Stay
        </Button>
      </DialogButtons>
    </Modal>
  );
}

/** Follows what is unsaved, and calls back once that is nothing. */
function useUnsavedWork(onNone: () => void): UnsavedWork[] {
  const [work, setWork] = useState(unsavedWork);
  const tell = useEffectEvent(onNone);
  useEffect(() => {
    const look = () => {
      const now = unsavedWork();
      if (now.length > 0) setWork(now);
      else tell();
    };
    const stops = [boundAppStore().subscribe(look), onSaveExpected(look)];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return work;
}
