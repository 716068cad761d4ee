import { isField } from './focused';

/** The longest pause of somebody who goes on writing. */
const PAUSE_MS = 5000;

let field: HTMLElement | null = null;
let isAnswer = false;
let wroteAt = Number.NEGATIVE_INFINITY;
let isComposing = false;
let isSpeaking = false;

/** Returns the field in which the user is writing to the agent, or pauses, and whether that is an answer to a prompt. */
export function currentWriting() {
  const isUnderWay = isComposing || isSpeaking || performance.now() - wroteAt < PAUSE_MS;
  return field && isUnderWay ? { field, isAnswer } : null;
}

/** Called when the user dictates into the field in which they were writing. Returns a function to call at the end. */
export function beginSpeaking(): () => void {
  isSpeaking = true;
  return () => {
    isSpeaking = false;
    wroteAt = performance.now();
  };
}

export function forgetWriting() {
  field = null;
  isComposing = false;
  wroteAt = Number.NEGATIVE_INFINITY;
}

/** Begins to follow what the user writes, until the window closes. */
export function followWriting() {
  for (const type of ['input', 'compositionstart', 'compositionend']) {
    addEventListener(type, onWriting, { capture: true });
  }
}

function onWriting({ type, target }: Event) {
  if (!(target instanceof HTMLElement) || !isField(target) || !target.closest('[data-draft]')) return;
  if (type.startsWith('composition')) isComposing = type === 'compositionstart';
  field = target;
  isAnswer = target.closest('[data-prompt]') !== null;
  wroteAt = performance.now();
}
