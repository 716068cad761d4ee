import { LinearChip } from '../../references/linear-chip';
import { GitHubPRChip } from '../../references/pull-request-chip';
import { sortByKind } from './cited-things';
import { useResolvedReferences } from './resolved-references';
import { WebCitationOrbs } from './web-citation-orbs';

/** What the agent cites at one place of its text. */
export function CitationGroup({ citeIds }: { citeIds: readonly string[] }) {
  const { items, fallback } = useResolvedReferences(citeIds);
  const { hits, issues, prs } = sortByKind(items);
  // biome-ignore-start lint/suspicious/noArrayIndexKey: one thing can be cited twice
  const parts = [
    hits.length > 0 && <WebCitationOrbs key="web" hits={hits} />,
    ...issues.map(({ issue, refKey }, index) => <LinearChip key={`issue-${index}`} issue={issue} refKey={refKey} />),
    ...prs.map(({ pr, refKey }, index) => <GitHubPRChip key={`pr-${index}`} pr={pr} refKey={refKey} />),
    fallback,
  ];
  // biome-ignore-end lint/suspicious/noArrayIndexKey: one thing can be cited twice
  return parts.filter(Boolean).flatMap((part, index) => (index === 0 ? [part] : [' ', part]));
}
