import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import { useEffect, useRef, useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { DialogButtons } from '../components/ui/dialogs/dialog-buttons';
import { Modal } from '../components/ui/dialogs/modal';
import { modHotkey } from '../keys/mod-hotkey';
import { MarkdownView } from '../markdown/markdown-view';
import { ChangelogPicture } from '../settings/changelog-picture';
import { useStore } from '../store/app-store';
import { useRetryOnReturn } from '../store/gateway/reachability';
import { openWithPrompt } from '../store/navigation/open-with-prompt';
import { useSessionStore, useVornStore } from '../store/session/session-scope';
import { unseenEntries } from '../store/settings/changelog-slice';
import { atCalmMoment } from './calm-moment';

/** Shows the important changelog entries that the user hasn't seen, once after each start. */
export function ChangelogAnnouncement() {
  const session = useSessionStore();
  const entries = useStore((state) => state.changelogEntries);
  const isDecided = useStore((state) => state.changelogAnnouncedThisLaunch);
  const isNewcomer = useStore((state) => state.hasCompletedOnboarding === false);
  const lastSeenAt = useVornStore((state) => state.lastSeenChangelogAt);
  const [shown, setShown] = useState<readonly ChangelogEntry[] | null>(null);
  const { fetchChangelog, noteChangelogAnnounced } = useStore.getState();

  /** Tells the other windows that the user has seen the announcement, so that they don't show it again. */
  const otherWindows = useRef<BroadcastChannel>(null);
  useEffect(() => {
    const channel = new BroadcastChannel('vorn:changelog-seen');
    otherWindows.current = channel;
    channel.onmessage = () => {
      noteChangelogAnnounced();
      setShown(null);
    };
    return () => channel.close();
  }, [noteChangelogAnnounced]);

  useEffect(() => void fetchChangelog(), [fetchChangelog]);
  useRetryOnReturn(entries?.length === 0, fetchChangelog); // also for the page that lists them
  useEffect(() => {
    if (isDecided || entries === null || lastSeenAt === null) return;
    const unseen = isNewcomer ? [] : unseenEntries(entries, lastSeenAt).filter(({ announce }) => announce);
    if (unseen.length === 0) return noteChangelogAnnounced();
    return atCalmMoment(() => {
      noteChangelogAnnounced();
      setShown(unseen);
    });
  }, [isDecided, entries, isNewcomer, lastSeenAt, noteChangelogAnnounced]);

  if (!shown) return null;
  const dismiss = () => {
    void session.getState().markChangelogSeen();
    otherWindows.current?.postMessage(null);
    setShown(null);
  };
  return <Announcement entries={shown} onDismiss={dismiss} />;
}

function Announcement({ entries, onDismiss }: { entries: readonly ChangelogEntry[]; onDismiss(): void }) {
  const tryOut = (prompt: string) => {
    openWithPrompt(prompt, useStore.getState);
    onDismiss();
  };
  return (
    <Modal title="What’s new" onClose={onDismiss} onConfirm={onDismiss}>
      {entries.map((entry) => (
        <AnnouncedEntry key={entry.slug} entry={entry} onTry={tryOut} />
      ))}
      <DialogButtons>
        <Button variant="primary" hotkey={modHotkey('Enter')} onClick={onDismiss}>
          Continue
        </Button>
      </DialogButtons>
    </Modal>
  );
}

interface AnnouncedEntryProps {
  entry: Pick<ChangelogEntry, 'title' | 'imagePath' | 'body' | 'tryPrompt'>;
  onTry(prompt: string): void;
}

/** One entry of the changelog, with a line above it unless it is the first. */
export function AnnouncedEntry({ entry, onTry }: AnnouncedEntryProps) {
  const { title, imagePath, body, tryPrompt } = entry;
  return (
    <section className="border-line-faint pt-4 not-first-of-type:mt-6 not-first-of-type:border-t not-first-of-type:pt-6">
      <h3 className="text-large text-highlight font-semibold">{title}</h3>
      {imagePath && <ChangelogPicture path={imagePath} className="mt-3" />}
      <div className="mt-3">
        <MarkdownView text={body} softBreaks />
      </div>
      {tryPrompt && (
        <Button className="mt-3" onClick={() => onTry(tryPrompt)}>
          Try it
        </Button>
      )}
    </section>
  );
}
