import type { ComponentProps, MouseEvent } from 'react';
import { LINK_LOOK } from './link-look';

/** Leads from a text to its footnote, or back. Other texts on the page may have footnotes of the same name. */
export function FootnoteLink({ href = '', children, ...anchor }: ComponentProps<'a'>) {
  const follow = (event: MouseEvent) => {
    event.preventDefault();
    const text = event.currentTarget.closest('.markdown-content');
    const end = text?.querySelector<HTMLElement>(`#${CSS.escape(href.slice(1))}`);
    if (!end) return;
    if (end.tabIndex < 0) end.tabIndex = -1; // makes it focusable, so that Tab goes on from there
    end.focus();
  };
  return (
    <a {...anchor} href={href} onClick={follow} className={LINK_LOOK}>
      {children}
    </a>
  );
}
