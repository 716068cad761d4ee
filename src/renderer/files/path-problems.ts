/*
 * Puts into words why a path or a folder can't be shown. Reasons that lie in the path and reasons
 * that lie in reaching the device have separate sentences for a single path, while folders share
 * one short list for both.
 */
import type { FailureReason, UnavailableReason } from '../store/files/outcomes';

/** Says why a path shows nothing. `deviceName` is null for this machine. */
export function unavailableCopy(reason: UnavailableReason, deviceName: string | null): string {
  // There is no default on purpose of the types: under strict null checks, a new reason without a
  // case here does not compile, as the function could then return undefined.
  switch (reason) {
    case 'not-found':
      return `Path not found on ${deviceName ?? 'this machine'}.`;
    case 'not-a-file':
      return 'This path is not a file.';
    case 'not-a-directory':
      return 'This path is not a folder.';
    case 'too-large':
      return deviceName ? `Too large to fetch from ${deviceName}.` : 'Too large to open.';
    case 'permission-denied':
      return 'Permission denied.';
  }
}

/** Says why a path could not be read this time. */
export function failureCopy(reason: FailureReason, deviceName: string | null): string {
  switch (reason) {
    case 'offline':
      return `${deviceName ?? 'This device'} is offline. Reconnect it to browse its files.`;
    case 'unsupported':
      return `${deviceName ?? 'This device'} is running an older version that can't share files remotely.`;
    case 'unreachable':
      return `Couldn't reach ${deviceName ?? 'the device'}. It may be busy — try again.`;
    case 'error':
      return "Couldn't open this path.";
  }
}

type IssueReason = UnavailableReason | FailureReason;

/**
 * Needs no entry for each reason: `issueCopy` gives the general sentence for others, such as
 * 'too-large'.
 */
const FOLDER_COPY = new Map<IssueReason, string>([
  ['offline', 'Device offline'],
  ['unsupported', 'Device needs an update'],
  ['permission-denied', 'Permission denied'],
  ['not-found', 'Folder is gone'],
]);

/** Says why a folder shows nothing. */
export const issueCopy = (reason: IssueReason) => FOLDER_COPY.get(reason) ?? "Couldn't load this folder";
