import type { MenuItem } from '../desktop';
import { busText } from './bus';

interface Node {
  id: number;
  item: MenuItem;
  children: Node[];
}

export type ItemProperties = Record<string, string | boolean>;
/** An item as hosts read it; the items of its submenu are variants of the same kind. */
export type Layout = [id: number, properties: ItemProperties, children: [type: string, child: Layout][]];

export const LAYOUT = '(ia{sv}av)';

const ROOT = 0;

/** A menu whose items are known to its host by number. */
export class BusMenu {
  readonly #nodes = new Map<number, Node>();
  #firstId = 1;
  #look = '';
  #revision = 0;

  /** Rises whenever the menu looks different. */
  get revision() {
    return this.#revision;
  }

  replace(items: MenuItem[]) {
    const look = JSON.stringify(items); // leaves the functions out
    if (look !== this.#look) {
      this.#look = look;
      this.#revision += 1;
      this.#firstId += this.#nodes.size; // no number means another item now: a click may be on its way
    }
    this.#nodes.clear();
    this.#add({ submenu: items }, ROOT);
  }

  #add(item: MenuItem, id = this.#firstId + this.#nodes.size): Node {
    const node: Node = { id, item, children: [] };
    this.#nodes.set(id, node);
    node.children = (item.submenu ?? []).map((child) => this.#add(child));
    return node;
  }

  /** With `depth` levels of submenus, or all of them for -1. */
  layout(id: number, depth: number): Layout {
    const node = this.#nodes.get(id);
    if (!node) throw new Error(`The menu has no item ${id} now`);
    return layout(node, depth);
  }

  /** Of these items, or of all when the list is empty. */
  properties(ids: number[]): [number, ItemProperties][] {
    const nodes = ids.length > 0 ? ids.flatMap((id) => this.#nodes.get(id) ?? []) : [...this.#nodes.values()];
    return nodes.map(({ id, item }) => [id, properties(item)]);
  }

  click(id: number) {
    this.#nodes.get(id)?.item.click?.();
  }
}

function layout({ id, item, children }: Node, depth: number): Layout {
  const shown = depth === 0 ? [] : children;
  return [id, properties(item), shown.map((child) => [LAYOUT, layout(child, depth - 1)])];
}

function properties({ label, enabled = true, submenu }: MenuItem): ItemProperties {
  if (label === undefined && !submenu) return { type: 'separator' };
  return {
    label: busText(label ?? '').replaceAll('_', '__'), // a single one marks a key to press
    enabled,
    ...(submenu && { 'children-display': 'submenu' }),
  };
}
