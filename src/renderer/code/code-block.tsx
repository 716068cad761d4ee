import { memo, useRef } from 'react';
import { FadingScrollbar } from '../components/ui/scrolling/fading-scrollbar';
import { CopyButton } from './copy-button';
import { HighlightedCodeBlock } from './highlighted-code-block';

interface CodeBlockProps {
  /** The language as the text names it, if it does. */
  language?: string;
  children: string;
}

/** Code in a message: at most some lines high, and copied with one click. */
export const CodeBlock = memo(function CodeBlock({ language, children }: CodeBlockProps) {
  const scroller = useRef<HTMLDivElement>(null);
  return (
    <div className="rounded-large border-line-faint scroll-frame my-3 overflow-hidden border [&:has(+hr)]:mb-4 [hr+&]:mt-4">
      {language && (
        <header className="border-line-faint text-muted text-small flex items-center justify-between border-b px-3 py-1.5 select-none">
          <span>{language}</span>
          <CopyButton text={children} plain />
        </header>
      )}
      <div className="bg-popover-bg relative">
        <div
          ref={scroller}
          className={`scroll-mask-y max-h-75 overflow-auto [--scroll-mask-feather:3rem] ${language ? '' : '[--free-corner:66px]'}`}
        >
          <HighlightedCodeBlock filename={`code.${language ?? 'txt'}`} contents={children} />
        </div>
        <FadingScrollbar scrollRef={scroller} interactive />
        {!language && (
          // level with the first line of code, which ends early to leave this corner free
          <div className="absolute top-[19px] right-3.5 -translate-y-1/2">
            <CopyButton text={children} />
          </div>
        )}
      </div>
    </div>
  );
});
