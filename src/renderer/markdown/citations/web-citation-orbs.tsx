import { useState } from 'react';
import { HoverStateContext } from '../../components/ui/hover-details/hover-group';
import { inlineLinkProps, referenceTarget, webOpener } from '../../references/open-reference';
import { Favicon, hostLabel } from '../images/favicon';
import { SourceHoverPreview } from './source-preview-card';
import type { WebHit } from './web-hit';

const FAVICON_CAP = 3;
const ORB_SIZE = 11;

/** The sites of cited pages, small and raised like a footnote's number. */
export function WebCitationOrbs({ hits }: { hits: readonly WebHit[] }) {
  const [activeKey, setActiveKey] = useState<string | null>(null);
  return (
    // These previews open without a delay, so they leave the delay of others around them alone.
    <HoverStateContext value={null}>
      <span
        onPointerLeave={() => setActiveKey(null)}
        className="relative bottom-[0.42em] leading-none whitespace-nowrap select-none"
      >
        {hits.slice(0, FAVICON_CAP).map((hit, index) => {
          const key = `${hit.cite_id || hit.url}-${index}`;
          return (
            <SourceHoverPreview
              key={key}
              hit={hit}
              previewKey={key}
              activeKey={activeKey}
              onActivate={setActiveKey}
              hoverDelayMs={0}
            >
              <span
                data-citation="web"
                role="img"
                aria-label={hit.title.trim() || hostLabel(hit.url)}
                {...inlineLinkProps(referenceTarget(null, webOpener(hit.url)))}
                className="duration-hover ml-0.5 inline-block size-[11px] align-middle transition-[scale] *:align-top hover:scale-125 [&[role=link]]:cursor-pointer"
              >
                <Favicon url={hit.url} size={ORB_SIZE} />
              </span>
            </SourceHoverPreview>
          );
        })}
        {hits.length > FAVICON_CAP && <span className="text-faint text-tiny ml-0.5">+{hits.length - FAVICON_CAP}</span>}
      </span>
    </HoverStateContext>
  );
}
