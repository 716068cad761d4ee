import { drawingFrameOrigin } from '@vorn/shared/drawing-frames';
import type { Answer, Question, Skill, Skills } from './skills';

/** How long a frame may draw. Then it is ended, whatever keeps it. */
const PATIENCE_MS = 8000;

interface Waiting {
  resolve(result: never): void;
  reject(error: Error): void;
}

/**
 * A hidden frame that draws what others have made. It is a site of its own, so the browser gives it a process of its
 * own: a small file that takes it hours to draw stops neither the page nor other frames.
 */
export class DrawingFrame {
  private readonly element = document.createElement('iframe');
  private readonly waiting = new Map<number, Waiting>();
  private readonly port: Promise<MessagePort>;
  private asked = 0;
  /** Called when the frame has ended because it took too long. */
  onStuck = () => {};

  constructor() {
    const { element } = this;
    element.style.cssText = 'position:fixed;width:0;height:0;border:0'; // in a hidden frame, nothing has a size
    element.inert = true;
    element.src = addressOfFrame();
    const { port1: port, port2 } = new MessageChannel();
    port.onmessage = ({ data }: MessageEvent<Answer>) => this.answered(data);
    this.port = new Promise((resolve) => {
      element.onload = () => {
        element.contentWindow?.postMessage(null, '*', [port2]);
        resolve(port);
      };
    });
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
    const port = await this.port;
    if (this.hasEnded) throw new Error('The frame that draws has ended.');
    const id = ++this.asked;
    const timer = setTimeout(() => {
      this.end();
      this.onStuck();
    }, PATIENCE_MS);
    try {
      return await new Promise<Awaited<ReturnType<Skills[Name]>>>((resolve, reject) => {
        this.waiting.set(id, { resolve, reject });
        port.postMessage({ id, skill, request } satisfies Question);
      });
    } finally {
      clearTimeout(timer);
    }
  }

  /** Ends the process, too. */
  end() {
    this.element.remove();
    for (const { reject } of this.waiting.values()) reject(new Error('It takes too long to draw.'));
    this.waiting.clear();
  }

  private answered(answer: Answer) {
    const asked = this.waiting.get(answer.id);
    this.waiting.delete(answer.id);
    if ('result' in answer) asked?.resolve(answer.result as never);
    else asked?.reject(Object.assign(new Error(answer.error.message), { name: answer.error.name }));
  }
}

function addressOfFrame() {
  const { pathname } = new URL(/* @vite-ignore */ '../drawing/frame.html', import.meta.url);
  return drawingFrameOrigin(location, crypto.randomUUID()) + pathname;
}
