import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useMarkdownSources } from '../store/markdown-context';
import { openEditor } from './open-editor';

export interface DescriptionEditorProps {
  value: string;
  onChange(markdown: string): void;
  onBlur?(): void;
  placeholder: string;
  className: string;
}

export default function RichEditor({ value, placeholder, className, ...props }: DescriptionEditorProps) {
  const box = useRef<HTMLDivElement>(null);
  const editor = useRef<ReturnType<typeof openEditor>>(null);
  const { getLinkImage } = useMarkdownSources();
  const onChange = useEffectEvent(props.onChange);
  const onBlur = useEffectEvent(() => props.onBlur?.());
  const begin = useEffectEvent((element: HTMLElement) =>
    openEditor(element, { markdown: value, placeholder, getImage: getLinkImage, onChange, onBlur }),
  );

  useLayoutEffect(() => {
    const opened = begin(box.current as HTMLDivElement);
    editor.current = opened;
    return () => opened.close();
  }, []);
  // Runs before the next key press, so that people type into the text that they see.
  useLayoutEffect(() => editor.current?.show(value), [value]);

  return <div ref={box} className={`markdown-editor ${className}`} />;
}
