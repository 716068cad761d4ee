import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { colorIntegrationLogoFor, integrationLogoFor } from './integration-brands';
import { IntegrationIcon } from './integration-icon';
import { squirclePath } from './squircle';
import { TamselMark } from './tamsel-logo';
import '../styles/app.css';

test('draws the outline of a tile', () => {
  const path = squirclePath(10);
  expect(path).toMatch(/^M 10\.00 5\.00 L 9\.98 7\.21 L 9\.93 7\.91 .* L 10\.00 5\.00 Z$/);
  expect(path.split('L')).toHaveLength(49);
});

test.each([
  ['x', 24, 'rgb(255, 255, 255)'],
  ['github', 29, 'rgb(0, 0, 0)'],
  ['google-mcp', 32, null],
  ['linear', 44, null],
  ['vorn', 29, 'rgb(244, 245, 248)'],
  ['constructor', 29, 'rgb(244, 245, 248)'],
])('the tile of %s holds a mark of %i px in %s', async (slug, size, color) => {
  const { container } = await render(<IntegrationIcon slug={slug} size={44} />);
  const mark = container.querySelector('svg') as SVGElement;
  expect(mark.getBoundingClientRect()).toMatchObject({ width: size, height: size });
  if (color) expect(getComputedStyle(mark).color).toBe(color);
});

test('colours a mark that has no colours of its own', async () => {
  const Stripe = colorIntegrationLogoFor('stripe') ?? TamselMark;
  const { container } = await render(<Stripe size={20} />);
  const mark = container.querySelector('svg') as SVGElement;
  expect(mark.getBoundingClientRect().width).toBe(18);
  expect(getComputedStyle(mark).color).toBe('rgb(99, 91, 255)');
  expect([integrationLogoFor('vorn'), colorIntegrationLogoFor('vorn')]).toEqual([TamselMark, TamselMark]);
  expect([integrationLogoFor('GitHub'), colorIntegrationLogoFor('GitHub')]).toEqual([undefined, undefined]);
});
