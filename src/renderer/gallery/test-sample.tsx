import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ALL_SAMPLES, Gallery } from './gallery';
import '../styles/app.css';

/** For tests: shows only one sample. With all of them, a busy machine draws no frame for seconds. */
export async function showSample(title: string, scheme = 'light') {
  document.documentElement.classList.toggle('dark', scheme === 'dark');
  await page.viewport(1440, 900);
  await render(<Gallery samples={ALL_SAMPLES.filter((one) => one.title === title)} />);
}
