import type { MenuItem } from '../desktop';
import { busText } from './bus';

interface Node {
  id: number;
  item: MenuItem;
  children: Node[];
}

export type ItemProperties = Record<string, string | boolean>;
/** An item in the form that the desktop's panel reads. The items of a submenu are variants of the same type. */
export type Layout = [id: number, properties: ItemProperties, children: [type: string, child: Layout][]];

export const LAYOUT = '(ia{sv}av)';

const ROOT = 0;

/** A menu on the message bus. The desktop's panel, its host, refers to items by numbers. */
export class BusMenu {
  readonly #nodes = new Map<number, Node>();
  #firstId = 1;
  #look = '';
  #revision = 0;

  /** Increases whenever the menu looks different. */
  get revision() {
    return this.#revision;
  }

  replace(items: MenuItem[]) {
    const look = JSON.stringify(items); // functions are left out
    if (look !== this.#look) {
      this.#look = look;
      this.#revision += 1;
      this.#firstId += this.#nodes.size; // Numbers are never used again, since a click on an old item may still arrive.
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

  /** Returns an item with `depth` levels of submenus; -1 stands for all levels. */
  layout(id: number, depth: number): Layout {
    const node = this.#nodes.get(id);
    if (!node) throw new Error(`The menu has no item ${id} now`);
    return layout(node, depth);
  }

  /** Returns the properties of these items, or of all if the list is empty. */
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
    label: busText(label ?? '').replaceAll('_', '__'), // a single "_" marks the letter that selects the item
    enabled,
    ...(submenu && { 'children-display': 'submenu' }),
  };
}
