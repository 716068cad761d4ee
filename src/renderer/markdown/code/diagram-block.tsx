import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useIsDarkTheme } from '../../components/ui/use-is-dark-theme';

const STILL_MS = 300;

let renderSeq = 0;

/** Shows the fallback until the diagram is drawn, and when it can't be. */
export function DiagramBlock({ code, fallback }: { code: string; fallback: ReactNode }) {
  const isDark = useIsDarkTheme();
  const [picture, setPicture] = useState<string | null>(null);
  const settledCode = useRef<string>(undefined);

  useEffect(() => {
    let isCurrent = true;
    const draw = async () => {
      settledCode.current = code;
      const drawn = await drawDiagram(code, isDark).catch(() => null);
      if (isCurrent) setPicture(drawn);
    };
    // While its source streams in, a diagram is wrong more often than right.
    const timer = setTimeout(draw, code === settledCode.current ? 0 : STILL_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [code, isDark]);

  if (picture === null) return fallback;
  return (
    <div
      className="my-3 flex justify-center overflow-x-auto [&>svg]:h-auto [&>svg]:max-w-full"
      // biome-ignore lint/security/noDangerouslySetInnerHtml: at its level "strict" the renderer cleans what it answers
      dangerouslySetInnerHTML={{ __html: picture }}
    />
  );
}

async function drawDiagram(code: string, isDark: boolean): Promise<string> {
  const { default: mermaid } = await import('mermaid');
  mermaid.initialize({
    startOnLoad: false,
    securityLevel: 'strict',
    theme: isDark ? 'dark' : 'neutral',
    fontFamily: 'inherit',
    suppressErrorRendering: true, // it would leave a picture of the error in the page
  });
  const { svg } = await mermaid.render(`diagram-${++renderSeq}`, code);
  return svg;
}
