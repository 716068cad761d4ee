import type { FailureReason, UnavailableReason } from '../../store/files/outcomes';

type IssueReason = UnavailableReason | FailureReason;

const COPY = new Map<IssueReason, string>([
  ['offline', 'Device offline'],
  ['unsupported', 'Device needs an update'],
  ['permission-denied', 'Permission denied'],
  ['not-found', 'Folder is gone'],
]);

/** Says why a folder shows nothing. */
export const issueCopy = (reason: IssueReason) => COPY.get(reason) ?? "Couldn't load this folder";
