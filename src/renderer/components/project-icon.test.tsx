import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ProjectIcon } from './project-icon';

test.each([
  ['cloud-cog', 'lucide-cloud-cog'],
  ['building-2', 'lucide-building-2'],
  ['folder_open', 'lucide-folder-open'], // not among the icons offered for projects
  ['waves', 'lucide-waves'], // has another name by now
  ['lucide-provider', 'lucide-box'],
  ['no-such-icon', 'lucide-box'],
  [null, 'lucide-box'],
])('a project with the icon %s wears %s', async (icon, name) => {
  const { container } = await render(<ProjectIcon icon={icon} size={15} />);
  const svg = () => container.querySelector('svg');
  expect(svg()?.getAttribute('width')).toBe('15'); // an empty icon keeps the place while the icon is loaded
  await expect.poll(() => svg()?.classList.value).toContain(name);
});
