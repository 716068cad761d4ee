import { Search } from 'lucide-react';
import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { MenuDivider } from './menu-rows';

interface MenuSearchProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'ref'> {
  value: string;
  onChange(value: string): void;
}

/** The search field at the top of a menu. It has the focus from the start. */
export function MenuSearch({ value, onChange, ...rest }: MenuSearchProps) {
  const field = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => field.current?.focus({ preventScroll: true }), []);
  return (
    <>
      <label className="h-button flex shrink-0 items-center gap-2 px-2">
        <Search size={14} aria-hidden="true" className="text-dim shrink-0" />
        <input
          ref={field}
          type="text"
          {...rest}
          value={value}
          onChange={(event) => onChange(event.target.value)}
          className="text-normal text-highlight min-w-0 flex-1 outline-none"
        />
      </label>
      <MenuDivider />
    </>
  );
}
