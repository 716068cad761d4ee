import { EmbeddedIssueCards } from '../../references/issue-cards';
import { EmbeddedPRCards } from '../../references/pull-request-cards';
import { sortByKind } from './cited-things';
import { useResolvedReferences } from './resolved-references';
import { SourceCard } from './source-card';

/** A paragraph of nothing but citations, drawn as cards. */
export function EmbeddedReferenceCards({ citeKeys }: { citeKeys: readonly string[] }) {
  const { items, fallback } = useResolvedReferences(citeKeys);
  const { issues, prs, hits } = sortByKind(items);
  return (
    <div className="my-3 flex flex-col gap-2">
      <EmbeddedIssueCards issues={issues.map(({ issue }) => issue)} refKeys={issues.map(({ refKey }) => refKey)} />
      <EmbeddedPRCards prs={prs.map(({ pr }) => pr)} refKeys={prs.map(({ refKey }) => refKey)} />
      {hits.map((hit, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one thing can be cited twice
        <SourceCard key={`${hit.cite_id || hit.url}-${index}`} hit={hit} />
      ))}
      {fallback && <p>{fallback}</p>}
    </div>
  );
}
