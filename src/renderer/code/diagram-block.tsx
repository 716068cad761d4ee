import { keepLatest } from '@vorn/gateway-api/keep-latest';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useIsDarkTheme, useSchemePreparation } from '../components/ui/use-is-dark-theme';

const STILL_MS = 300;
const REMEMBERED_PICTURES = 50;

/**
 * Drawn diagrams by colour scheme and source, the latest last. With them, a row or tab that is shown again has its
 * diagram at once.
 */
const pictures = new Map<string, string>();
let renderSeq = 0;

/** Shows the fallback until the diagram is drawn, and when it can't be. */
export function DiagramBlock({ code, fallback }: { code: string; fallback: ReactNode }) {
  const isDark = useIsDarkTheme();
  const [picture, setPicture] = useState(() => pictures.get(pictureKey(code, isDark)) ?? null);
  const settledCode = useRef(picture === null ? null : code);
  const frame = useRef<HTMLDivElement>(null);
  useSchemePreparation(async (isDark) => {
    if (frame.current?.checkVisibility({ contentVisibilityAuto: true })) await drawOnce(code, isDark);
  });

  useEffect(() => {
    let isCurrent = true;
    const draw = async () => {
      settledCode.current = code;
      const drawn = await drawOnce(code, isDark).catch(() => null);
      if (isCurrent) setPicture(drawn);
    };
    // Source that is still being streamed is mostly invalid, so drawing waits until it rests.
    const timer = setTimeout(draw, code === settledCode.current ? 0 : STILL_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [code, isDark]);

  if (picture === null) return fallback;
  return (
    <div className="scroll-frame rounded-small my-3">
      <div
        ref={frame}
        className="scroll-mask-x flex overflow-x-auto [&>svg]:m-auto [&>svg]:h-auto [&>svg]:max-w-full"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: at its level "strict" the renderer cleans what it answers
        dangerouslySetInnerHTML={{ __html: pictures.get(pictureKey(code, isDark)) ?? picture }}
      />
    </div>
  );
}

const pictureKey = (code: string, isDark: boolean) => `${isDark ? 'dark' : 'light'} ${code}`;

async function drawOnce(code: string, isDark: boolean): Promise<string> {
  const key = pictureKey(code, isDark);
  const picture = pictures.get(key) ?? finish(await drawDiagram(code, isDark));
  keepLatest(pictures, key, picture, REMEMBERED_PICTURES);
  return picture;
}

async function drawDiagram(code: string, isDark: boolean): Promise<string> {
  const { default: mermaid } = await import('mermaid');
  mermaid.initialize({
    startOnLoad: false,
    securityLevel: 'strict',
    theme: isDark ? 'classic-dark' : 'neutral',
    themeVariables: isDark ? { cScale1: '#3a4a5c' } : {}, // the first slice of a pie would be as dark as the page
    fontFamily: getComputedStyle(document.body).fontFamily, // mermaid can't measure text in an inherited font
    gantt: { useWidth: 900 }, // still fits into a message; in less width, its dates would overlap
    suppressErrorRendering: true, // mermaid would leave a drawing of the error in the page
  });
  const { svg } = await mermaid.render(`diagram-${++renderSeq}`, code);
  return svg;
}

/** A diagram shrinks to fit, but only to this scale: there, its words are as small as any in the window. */
const LEAST_SCALE = 0.7;

/**
 * Names the diagram for screen readers, and treats links and pictures as in text: links open in the browser, and pictures
 * of other sites aren't loaded. Their addresses could carry off what the agent has read.
 */
function finish(svg: string): string {
  const template = document.createElement('template');
  template.innerHTML = svg;
  const diagram = template.content.firstElementChild as SVGSVGElement;
  diagram.setAttribute('aria-label', 'Diagram'); // a title in the source comes first
  diagram.style.minWidth = `${diagram.viewBox.baseVal.width * LEAST_SCALE}px`;
  for (const link of template.content.querySelectorAll('a')) {
    if (/^https?:\/\//i.test(link.getAttribute('href') ?? '')) link.setAttribute('target', '_blank');
    else link.removeAttribute('href');
  }
  for (const picture of template.content.querySelectorAll('image:not([href^="data:"])')) picture.remove();
  return template.innerHTML;
}
