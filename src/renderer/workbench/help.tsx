/*
 * Listens to the desktop bridge for the menu's report command and for update news, and shows the
 * report dialog while the store says it is open. Update news becomes toasts. The dialog's two ways
 * out, saving to disk and sending to the gateway, share `report`, which gathers the payload, and
 * each returns the sentence the user then reads.
 */
import { httpURL } from '@vorn/gateway-api/environments';
import type { BugReportPayload } from '@vorn/shared/bridge';
import { useEffect, useState } from 'react';
import { Modal } from '../components/ui/dialogs/modal';
import { useStore } from '../store/app-store';
import { getEnvironment } from '../store/gateway/environment';
import { httpLogSnapshot, recentHttpErrors } from '../store/gateway/http-call-log';
import { credential } from '../store/gateway/session-credential';
import { restartNow } from '../store/notices/toasts-slice';
import { Button, TextBox } from './controls';

/** What the application's Help menu leads to, whoever is signed in: reports of problems, and updates. */
export function Help() {
  const isReporting = useStore((state) => state.bugReportOpen);
  const { openBugReportModal, closeBugReportModal } = useStore.getState();
  useEffect(() => {
    // Each subscription returns its own removal. The effect's cleanup calls them all, so that
    // remounting does not leave a second set of listeners behind.
    const removals = [
      desktopBridge.onMenuReportIssue(openBugReportModal),
      desktopBridge.onUpdateDownloaded(({ version }) => offerUpdate(version)),
      desktopBridge.onUpdateNotAvailable(({ version }) =>
        useStore.getState().upsertToast({
          id: 'updater:not-available',
          title: "You're up to date",
          description: `Running version ${version}`,
          type: 'info',
          outlivesSession: true,
        }),
      ),
    ];
    return () => removals.forEach((remove) => void remove());
  }, [openBugReportModal]);
  return isReporting && <ReportIssue onClose={closeBugReportModal} />;
}

function offerUpdate(version: string) {
  const { setUpdateReadyVersion, upsertToast } = useStore.getState();
  setUpdateReadyVersion(version);
  // The fixed id lets a later download replace the toast instead of adding a second one.
  upsertToast({
    id: 'updater:downloaded',
    title: 'Update ready',
    description: `Restart to install ${version}`,
    type: 'info',
    actions: [restartNow(useStore.getState)],
    outlivesSession: true,
  });
}

function ReportIssue({ onClose }: { onClose: () => void }) {
  const [note, setNote] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const [outcome, setOutcome] = useState('');

  /** `hand` answers what to tell the user. */
  const report = async (hand: (payload: BugReportPayload) => Promise<string>) => {
    // Being busy also hides the dialog, so this has to come before the wait below: the 100 ms give
    // the window time to be drawn without it.
    setIsBusy(true);
    await new Promise((resolve) => setTimeout(resolve, 100)); // the picture is to show what lies under this dialog
    // Taken after the wait and before `hand` runs, so the logs do not contain the upload of the
    // report itself.
    const logs = { rendererLog: '', httpLog: httpLogSnapshot(), recentErrors: recentHttpErrors() };
    const snapshot = { environment: getEnvironment() };
    // A rejection turns into its text and is shown like any other outcome. The dialog therefore
    // comes back after a failure too, with the note still in it.
    setOutcome(await hand({ note: note.trim(), snapshot, ...logs, includeScreenshot: true }).catch(String));
    setIsBusy(false);
  };
  const save = () =>
    report(async (payload) => {
      const result = await desktopBridge.saveBugReport(payload);
      // Not saved and no error given leaves the status line blank.
      return result.saved ? `Saved as ${result.path}` : (result.error ?? '');
    });
  const send = () => {
    // A note of nothing but spaces counts as empty and stops here, before the dialog is hidden.
    // "Save report" has no such check and accepts an empty note.
    if (!note.trim()) return setOutcome('Say what happened first.');
    return report(async (payload) => {
      const authToken = credential.current() ?? '';
      const result = await desktopBridge.uploadBugReport({ payload, baseURL: httpURL(getEnvironment()), authToken });
      if (result.ok) return `Sent as ${result.identifier}`;
      // A failed result carries either an error text or a status. With status 500, for example,
      // the user reads "The gateway refused it (500)."
      return 'error' in result ? result.error : `The gateway refused it (${result.status}).`;
    });
  };

  // While busy, the dialog stays mounted but hidden, which keeps the note and the outcome, and a
  // request to close it is ignored. Confirming the dialog sends the report, as the Send button
  // does.
  return (
    <Modal labelledBy="report-title" hidden={isBusy} onClose={() => isBusy || onClose()} onConfirm={send}>
      <div className="flex flex-col gap-3">
        <h2 id="report-title" className="text-highlight text-largest">
          Report an issue
        </h2>
        <TextBox name="What happened?" text={note} onChange={setNote} onEnter={send} />
        <p>Includes application logs, basic device info and a picture of this window.</p>
        <p role="status">{outcome}</p>
        <div className="flex gap-2">
          <Button name="Close" onClick={onClose} />
          <Button name="Save report" onClick={save} />
          <Button name="Send report" onClick={send} />
        </div>
      </div>
    </Modal>
  );
}
