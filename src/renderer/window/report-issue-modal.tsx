import { useEffect, useState } from 'react';
import { Modal } from '../components/ui/dialogs/modal';
import { useStore } from '../store/app-store';
import { Button, TextBox } from '../workbench/controls';
import { saveBugReport, uploadBugReport } from './bug-report';
import { followUpdates } from './updates';

/** What the application's Help menu leads to, whoever is signed in: reports of problems, and updates. */
export function ReportIssueModal() {
  const isReporting = useStore((state) => state.bugReportOpen);
  const { openBugReportModal, closeBugReportModal } = useStore.getState();
  useEffect(() => desktopBridge.onMenuReportIssue(openBugReportModal), [openBugReportModal]);
  useEffect(followUpdates, []);
  return isReporting && <ReportIssue onClose={closeBugReportModal} />;
}

function ReportIssue({ onClose }: { onClose: () => void }) {
  const [note, setNote] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const [outcome, setOutcome] = useState('');

  /** `hand` returns what to tell the user. */
  const report = async (hand: () => Promise<string>) => {
    setIsBusy(true);
    await new Promise((resolve) => setTimeout(resolve, 100)); // the picture is to show what lies under this dialog
    setOutcome(await hand().catch(String));
    setIsBusy(false);
  };
  const save = () =>
    report(async () => {
      const result = await saveBugReport(note);
      return result.saved ? `Saved as ${result.path}` : (result.error ?? '');
    });
  const send = () => {
    if (!note.trim()) return setOutcome('Say what happened first.');
    return report(async () => {
      const result = await uploadBugReport(note);
      if (result.ok) return `Sent as ${result.identifier}`;
      return 'error' in result ? result.error : `The gateway refused it (${result.status}).`;
    });
  };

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
