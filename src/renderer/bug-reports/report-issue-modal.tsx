import { errorMessage, HttpError } from '@vorn/gateway-api/http-error';
import type { BugReportSaveResult } from '@vorn/shared/bridge';
import { Bug } from 'lucide-react';
import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { Checkbox } from '../components/ui/controls/checkbox';
import { TextArea } from '../components/ui/controls/text-field';
import { DialogButtons } from '../components/ui/dialogs/dialog-buttons';
import { Modal } from '../components/ui/dialogs/modal';
import { modHotkey } from '../keys/mod-hotkey';
import { useStore } from '../store/app-store';
import { logHttpError } from '../store/gateway/log-http-error';
import { credential } from '../store/gateway/session-credential';
import { type BugReportArgs, collectStoreSnapshot, saveBugReport, uploadBugReport } from './report-contents';

/**
 * How long the dialog is hidden at most while a report is sent. The screenshot takes less, but sending may take longer,
 * and the hidden dialog still takes all keys.
 */
const PICTURE_MS = 3000;

/** Opens from the application's Help menu, also while nobody is signed in. */
export function ReportIssueModal() {
  const isOpen = useStore((state) => state.bugReportOpen);
  const { openBugReportModal, closeBugReportModal } = useStore.getState();
  useEffect(() => desktopBridge.onMenuReportIssue(openBugReportModal), [openBugReportModal]);
  return isOpen && <ReportIssue onClose={closeBugReportModal} />;
}

/** Returns a text for the user: what the main process says, or what the gateway says in an `HttpError`. */
function reasonOf(error: unknown): string {
  const fallback = 'Bug report could not be sent';
  if (error instanceof Error && !(error instanceof HttpError)) return error.message || fallback;
  return errorMessage(error, fallback);
}

function ReportIssue({ onClose }: { onClose(): void }) {
  const titleId = useId();
  const pictureId = useId();
  const draft = useStore((state) => state.bugReportDraft);
  const { editBugReport, discardBugReport, addToast } = useStore.getState();
  const [pending, setPending] = useState<'sending' | 'saving' | null>(null);
  const [isHidden, setIsHidden] = useState(false);
  const isBusy = pending !== null;
  const canSend = draft.note.trim() !== '' && !isBusy;

  const noteField = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    const { current: field } = noteField;
    field?.focus();
    field?.setSelectionRange(field.value.length, field.value.length);
  }, []);

  /** Collects the report, and hides the dialog so that it doesn't cover what the screenshot shows. */
  const begin = async (operation: 'sending' | 'saving'): Promise<BugReportArgs> => {
    const { note, includeScreenshot } = draft;
    const snapshot = collectStoreSnapshot(useStore.getState());
    setPending(operation);
    setIsHidden(includeScreenshot);
    if (includeScreenshot) await nextPaint();
    return { note: note.trim(), snapshot, includeScreenshot };
  };
  /** Whether the user who wrote the report has signed out meanwhile. */
  const isOver = () => useStore.getState().bugReportDraft !== draft;

  const save = async () => {
    if (isBusy) return;
    const { saved } = await runSaveBugReportWithToast(await begin('saving'));
    if (saved) {
      discardBugReport(draft);
      onClose();
    }
    setPending(null);
    setIsHidden(false);
  };

  const send = async () => {
    if (!canSend) return;
    if (!credential.current()) {
      addToast({ title: 'Sign in required to send a bug report', type: 'error' });
      return;
    }
    const args = await begin('sending');
    const reappearing = setTimeout(() => setIsHidden(false), PICTURE_MS);
    try {
      const { identifier } = await uploadBugReport(args);
      if (isOver()) return onClose();
      addToast({ title: 'Bug report sent', description: identifier, type: 'info' });
      discardBugReport(draft);
    } catch (error) {
      logHttpError('bugreport.upload', error);
      if (isOver()) return onClose();
      const saveInstead = async () => {
        if ((await runSaveBugReportWithToast(args)).saved) discardBugReport(draft);
      };
      addToast({
        title: 'Failed to send bug report',
        description: reasonOf(error),
        type: 'error',
        actions: [{ label: 'Save instead', onClick: () => void saveInstead() }],
      });
    } finally {
      clearTimeout(reappearing);
    }
    onClose();
  };

  const cancel = () => {
    if (isBusy) return;
    discardBugReport(draft);
    onClose();
  };

  return (
    <Modal
      labelledBy={titleId}
      hidden={isHidden}
      onClose={() => isBusy || onClose()}
      onCancel={cancel}
      onConfirm={send}
    >
      <h2 id={titleId} className="text-largest text-highlight flex items-center gap-2 font-medium">
        <Bug size={18} className="text-error-ink" />
        Report an issue
      </h2>
      <TextArea
        ref={noteField}
        className="mt-4"
        aria-label="What happened? What were you doing?"
        placeholder="What happened? What were you doing?"
        rows={6}
        value={draft.note}
        readOnly={isBusy}
        onChange={(event) => editBugReport({ note: event.target.value })}
      />
      <label htmlFor={pictureId} className="text-normal text-primary mt-3 flex w-fit items-center gap-2">
        <Checkbox
          id={pictureId}
          checked={draft.includeScreenshot}
          disabled={isBusy}
          onChange={() => editBugReport({ includeScreenshot: !draft.includeScreenshot })}
        />
        Include screenshot of the current window
      </label>
      <p className="text-small text-faint pt-1 pl-5.5">Includes application logs and basic device info.</p>
      <DialogButtons>
        <Button hotkey="esc" disabled={isBusy} onClick={cancel}>
          Cancel
        </Button>
        <Button busy={pending === 'saving'} disabled={pending === 'sending'} busyLabel="Saving…" onClick={save}>
          Save report
        </Button>
        <Button
          variant="primary"
          hotkey={modHotkey('Enter')}
          busy={pending === 'sending'}
          disabled={!canSend && pending !== 'sending'}
          busyLabel="Sending…"
          onClick={send}
        >
          Send report
        </Button>
      </DialogButtons>
    </Modal>
  );
}

/** Saves the report, and tells the user how that went. `area` begins the lines of the log. */
async function runSaveBugReportWithToast(args: BugReportArgs, area = 'bugreport'): Promise<BugReportSaveResult> {
  const { addToast } = useStore.getState();
  const toast = { type: 'info', outlivesSession: true } as const; // the file remains after a sign-out
  let result: BugReportSaveResult;
  try {
    result = await saveBugReport(args);
  } catch (error) {
    console.error(`[${area}] save threw:`, error);
    addToast({ ...toast, type: 'error', title: 'Failed to save bug report' });
    return { saved: false, error: error instanceof Error ? error.message : String(error) };
  }
  if (result.saved) {
    const { path } = result;
    const onClick = () => void desktopBridge.showItemInFolder(path);
    addToast({ ...toast, title: 'Bug report saved', description: path, onClick });
  } else if (result.error) {
    console.error(`[${area}] save failed:`, result.error);
    addToast({ ...toast, type: 'error', title: 'Failed to save bug report', description: result.error });
  }
  return result;
}

/** For screens without the dialog: saves a report with a picture of them. */
export async function runReportIssue() {
  const snapshot = collectStoreSnapshot(useStore.getState());
  await runSaveBugReportWithToast({ note: '', snapshot, includeScreenshot: true }, 'runReportIssue');
}

/** Resolves when the latest changes are on the screen. Hidden windows draw nothing, so it waits for 100 ms at most. */
const nextPaint = () =>
  new Promise<void>((painted) => {
    setTimeout(painted, 100);
    requestAnimationFrame(() => requestAnimationFrame(() => painted()));
  });
