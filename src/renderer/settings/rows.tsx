import type { ReactNode } from 'react';
import { Toggle } from '../components/ui/controls/toggle';
import { Card } from '../components/ui/page/card';

interface SectionHeaderProps {
  title: string;
  /** Whether it stands right below the page's own heading. */
  isFirst?: boolean;
  /** A control at the right end, like a dropdown. */
  action?: ReactNode;
}

export const SectionHeader = ({ title, isFirst = false, action }: SectionHeaderProps) => (
  <div className={`flex items-end justify-between gap-6 pb-2 ${isFirst ? '' : 'pt-8'}`}>
    <h2 className="text-medium text-muted">{title}</h2>
    {action}
  </div>
);

interface SettingsBlockProps {
  className?: string;
  /** Whether the rows have space at their sides. The lines between rows run through it. */
  padded?: boolean;
  children: ReactNode;
}

/** The card around the rows of a section. */
export const SettingsBlock = ({ className = '', padded = true, children }: SettingsBlockProps) => (
  <Card className={`shadow-raised relative ${padded ? 'px-4' : ''} ${className}`}>{children}</Card>
);

interface SettingsRowProps {
  label: ReactNode;
  description?: string;
  /** The control. It needs an accessible name of its own. */
  children: ReactNode;
}

/** A setting with its control, for a padded `SettingsBlock`. */
export const SettingsRow = ({ label, description, children }: SettingsRowProps) => (
  <div className="border-line-faint -mx-4 flex min-h-9 flex-wrap items-center gap-x-6 gap-y-2 border-t px-4 py-3.5 first:border-t-0">
    {/* In a narrow window, the control moves below this text. */}
    <div className="min-w-0 flex-1 basis-40 wrap-break-word">
      <div className="text-medium text-highlight">{label}</div>
      {description && <p className="text-normal text-muted max-w-[72ch] text-pretty">{description}</p>}
    </div>
    <div className="ml-auto flex max-w-full shrink-0 flex-wrap items-center justify-end gap-x-4 gap-y-2">
      {children}
    </div>
  </div>
);

interface SwitchRowProps {
  label: string;
  description?: string;
  value: boolean;
  onChange(value: boolean): void;
  disabled?: boolean;
}

export const SwitchRow = ({ label, description, ...toggle }: SwitchRowProps) => (
  <SettingsRow label={label} description={description}>
    <Toggle aria-label={label} {...toggle} />
  </SettingsRow>
);
