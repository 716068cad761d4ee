import { httpURL } from '@vorn/gateway-api/environments';
import type { BugReportPayload } from '@vorn/shared/bridge-records';
import { useEffect, useState } from 'react';
import { Modal } from '../components/ui/modal';
import { getEnvironment } from '../store/gateway/environment';
import { httpLogSnapshot, recentHttpErrors } from '../store/gateway/http-call-log';
import { credential } from '../store/gateway/session-credential';
import { Button, TextBox } from './controls';

/** What the application's Help menu leads to, whoever is signed in: reports of problems, and updates. */
export function Help() {
  const [isReporting, setIsReporting] = useState(false);
  const [update, setUpdate] = useState<{ version: string; isNew: boolean } | null>(null);
  useEffect(() => {
    const removals = [
      desktopBridge.onMenuReportIssue(() => setIsReporting(true)),
      desktopBridge.onUpdateDownloaded(({ version }) => setUpdate({ version, isNew: true })),
      desktopBridge.onUpdateNotAvailable(({ version }) => setUpdate({ version, isNew: false })),
    ];
    return () => removals.forEach((remove) => void remove());
  }, []);
  return (
    <>
      {update && (
        <div className="bg-popover-bg rounded-large shadow-popover z-popover fixed right-4 bottom-4 flex items-center gap-2 p-3">
          <p role="status">
            Vorn {update.version} is {update.isNew ? 'ready.' : 'the newest version.'}
          </p>
          {update.isNew && <Button name="Restart" onClick={() => desktopBridge.quitAndInstallUpdate()} />}
          <Button name="Not now" onClick={() => setUpdate(null)} />
        </div>
      )}
      {isReporting && <ReportIssue onClose={() => setIsReporting(false)} />}
    </>
  );
}

function ReportIssue({ onClose }: { onClose: () => void }) {
  const [note, setNote] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const [outcome, setOutcome] = useState('');

  /** `hand` answers what to tell the user. */
  const report = async (hand: (payload: BugReportPayload) => Promise<string>) => {
    setIsBusy(true);
    await new Promise((resolve) => setTimeout(resolve, 100)); // the picture is to show what lies under this dialog
    const logs = { rendererLog: '', httpLog: httpLogSnapshot(), recentErrors: recentHttpErrors() };
    const snapshot = { environment: getEnvironment() };
    setOutcome(await hand({ note: note.trim(), snapshot, ...logs, includeScreenshot: true }).catch(String));
    setIsBusy(false);
  };
  const save = () =>
    report(async (payload) => {
      const result = await desktopBridge.saveBugReport(payload);
      return result.saved ? `Saved as ${result.path}` : (result.error ?? '');
    });
  const send = () => {
    if (!note.trim()) return setOutcome('Say what happened first.');
    return report(async (payload) => {
      const authToken = credential.current() ?? '';
      const result = await desktopBridge.uploadBugReport({ payload, baseURL: httpURL(getEnvironment()), authToken });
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
