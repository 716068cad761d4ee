import { drawingFrameOrigin } from '@vorn/shared/drawing-frames';
import type { Answer, Question, Skill, Skills } from './skills';

/** How long a frame may draw. Then it is ended, whatever keeps it. */
const PATIENCE_MS = 8000;

/**
 * A hidden frame that draws what others have made. It is a site of its own, so the browser gives it a process of its
 * own: a small file that takes it hours to draw stops neither the page nor other frames.
 */
export class DrawingFrame {
  private readonly element = document.createElement('iframe');
  private readonly loaded: Promise<unknown>;
  private readonly ended = Promise.withResolvers<never>();
  /** Called when the frame has ended because it took too long. */
  onStuck = () => {};

  constructor() {
    const { element } = this;
    element.style.cssText = 'position:fixed;width:0;height:0;border:0'; // in a hidden frame, nothing has a size
    element.inert = true;
    element.src = addressOfFrame();
    this.loaded = new Promise((resolve) => {
      element.onload = resolve;
    });
    this.ended.promise.catch(() => {}); // nobody may be waiting
    document.body.append(element);
  }

  get hasEnded() {
    return !this.element.isConnected;
  }

  /** Rejects if that can't be drawn, or takes too long. All else that the frame was asked then rejects, too. */
  async ask<Name extends Skill>(
    skill: Name,
    request: Parameters<Skills[Name]>[0],
  ): Promise<Awaited<ReturnType<Skills[Name]>>> {
    const { ended } = this;
    await Promise.race([this.loaded, ended.promise]);
    const { port1, port2 } = new MessageChannel();
    const answered = new Promise<Answer>((resolve) => {
      port1.onmessage = ({ data }) => resolve(data);
    });
    this.element.contentWindow?.postMessage({ skill, request } satisfies Question, '*', [port2]);
    const timer = setTimeout(() => {
      this.end();
      this.onStuck();
    }, PATIENCE_MS);
    try {
      const answer = await Promise.race([answered, ended.promise]);
      if ('error' in answer) throw Object.assign(new Error(answer.error.message), { name: answer.error.name });
      return answer.result as Awaited<ReturnType<Skills[Name]>>;
    } finally {
      clearTimeout(timer);
      port1.close();
    }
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
