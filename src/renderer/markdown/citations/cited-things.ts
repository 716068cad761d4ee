import type { CitableItem } from '@vorn/gateway-api/markers';
import { readLinearIssue } from '../../references/linear-issue';
import { normalize } from '../../references/pull-request';
import { readWebHit } from './web-hit';

/** Cited items by kind, in the order of their citation, as chips and cards read them. */
export function sortByKind(items: readonly CitableItem[]) {
  const ofKind = (wanted: string) => items.filter(({ kind }) => kind === wanted);
  return {
    hits: ofKind('web').map(({ data }) => readWebHit(data)),
    issues: ofKind('linear').map(({ id, data }) => ({ issue: readLinearIssue(data), refKey: id })),
    prs: ofKind('github_pr').map(({ id, data }) => ({ pr: normalize(data), refKey: id })),
  };
}
