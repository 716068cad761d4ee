import { drawingFrameOrigin } from '@vorn/shared/drawing-frames';
import type { Answer, Question, Skills } from './frame/main';

/** How long a frame may take to begin. One whose process has died while it was idle never does. */
const START_MS = 30_000;
/** How long a frame may draw. Then it is ended, whatever keeps it. */
const PATIENCE_MS = 8000;

/**
 * A hidden frame that draws what others have made. It is a site of its own, so the browser gives it a process of its
 * own: a small file that takes it hours to draw stops neither the page nor other frames.
 */
export class DrawingFrame {
  private readonly element = document.createElement('iframe');
  private readonly ended = Promise.withResolvers<never>();
  /** Settles when the frame has loaded and answered all questions so far. */
  private ready: Promise<unknown>;
  /** Called when the frame has ended because it took too long. */
  onStuck = () => {};

  constructor() {
    const { element } = this;
    element.style.cssText = 'position:fixed;width:0;height:0;border:0'; // in a hidden frame, nothing has a size
    element.inert = true;
    element.src = addressOfFrame();
    const loaded = new Promise((resolve) => {
      element.onload = resolve;
    });
    this.ready = Promise.race([loaded, this.ended.promise]).catch(() => {});
    document.body.append(element);
  }

  get hasEnded() {
    return !this.element.isConnected;
  }

  /**
   * Answers one question after the other. Rejects if that can't be drawn, or takes too long. All else that the frame was
   * asked then rejects, too.
   */
  ask<Name extends keyof Skills>(
    skill: Name,
    request: Parameters<Skills[Name]>[0],
    signal?: AbortSignal,
  ): Promise<Awaited<ReturnType<Skills[Name]>>> {
    const answer = this.ready.then(() => this.askNow({ skill, request }, signal));
    this.ready = answer.catch(() => {});
    return answer as Promise<Awaited<ReturnType<Skills[Name]>>>;
  }

  private async askNow(question: Question, signal?: AbortSignal) {
    signal?.throwIfAborted();
    const { port1, port2 } = new MessageChannel();
    const giveUpAfter = (ms: number) => setTimeout(() => this.giveUp(), ms);
    let timer = giveUpAfter(START_MS);
    const answered = new Promise<Answer>((resolve, reject) => {
      port1.onmessage = ({ data }: MessageEvent<Answer | 'begins'>) => {
        if (data !== 'begins') return resolve(data);
        clearTimeout(timer);
        timer = giveUpAfter(PATIENCE_MS);
      };
      signal?.addEventListener('abort', () => reject(signal.reason));
    });
    this.element.contentWindow?.postMessage(question, '*', [port2]);
    try {
      const answer = await Promise.race([answered, this.ended.promise]);
      if ('error' in answer) throw Object.assign(new Error(answer.error.message), { name: answer.error.name });
      return answer.result;
    } finally {
      clearTimeout(timer);
      port1.close();
    }
  }

  private giveUp() {
    this.end();
    this.onStuck();
  }

  /** Ends the process, too. */
  end() {
    this.element.remove();
    this.ended.reject(new Error('It takes too long to draw.'));
  }
}

function addressOfFrame() {
  const { pathname } = new URL(/* @vite-ignore */ '../drawing/frame.html', import.meta.url);
  return drawingFrameOrigin(location, crypto.randomUUID()) + pathname;
}
