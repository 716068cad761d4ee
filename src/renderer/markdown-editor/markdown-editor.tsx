import { lazy, Suspense } from 'react';
import type { DescriptionEditorProps } from './rich-editor';
import './markdown-editor.css'; // loaded at the start: later styles make the browser compute all styles again

const RichEditor = lazy(() => import('./rich-editor'));

const MAX_ROOM_CHARS = 2000;

type MarkdownEditorProps = Omit<DescriptionEditorProps, 'className'> &
  Partial<Pick<DescriptionEditorProps, 'className'>>;

/** Markdown that people write as formatted text. What they don't touch stays as it was, to the letter. */
export function MarkdownEditor({ placeholder, className = '', ...rest }: MarkdownEditorProps) {
  // While the editor itself is being loaded, its text takes up about the room that it will need.
  const room = (
    <p className="invisible mt-0 whitespace-pre-wrap">{rest.value.slice(0, MAX_ROOM_CHARS) || placeholder}</p>
  );
  return (
    <Suspense fallback={<div className={`markdown-editor ${className}`}>{room}</div>}>
      <RichEditor {...rest} placeholder={placeholder} className={className} />
    </Suspense>
  );
}
