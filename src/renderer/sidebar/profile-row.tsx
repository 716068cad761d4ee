import { Bug, CreditCard, LogOut } from 'lucide-react';
import type { ReactNode } from 'react';
import { Dropdown } from '../components/ui/menus/dropdown';
import { MenuDivider, MenuRow } from '../components/ui/menus/menu-rows';
import { useLinkImage } from '../markdown/images/use-link-image';
import { openManageBilling } from '../settings/open-manage-billing';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';

/** The signed-in user, with a hint about a plan on trial. `children` stand at the end of the row. */
export function ProfileRow({ children }: { children?: ReactNode }) {
  const promo = useVornStore((state) => state.usageQuota?.promo);
  const openPlan = () => useStore.getState().openPage({ type: 'settings', tab: 'plan' });
  return (
    <div className="shrink-0">
      {promo && <PromoBadge expiresAt={promo.expiresAt} onClick={openPlan} />}
      <div className="flex h-13 items-center gap-2 pr-1">
        <Dropdown
          placement="above"
          align="left"
          menuWidth={208}
          trigger={({ ref, open, toggle }) => (
            <button
              ref={ref}
              type="button"
              aria-expanded={open}
              onClick={toggle}
              className="rounded-medium duration-hover hover:bg-surface-hover aria-expanded:bg-surface-hover flex h-10 min-w-0 grow items-center gap-2 px-2 text-left -outline-offset-2 transition-colors"
            >
              <span className="sr-only">Account:</span>
              <Account />
            </button>
          )}
        >
          <ProfileMenu />
        </Dropdown>
        {children}
      </div>
    </div>
  );
}

function Account() {
  const name = useVornStore((state) => state.user?.name);
  const plan = useVornStore((state) => state.user?.plan);
  const picture = useLinkImage(useVornStore((state) => state.user?.avatarUrl));
  return <AccountFace name={name} plan={plan} picture={picture} />;
}

function ProfileMenu() {
  const hasBillingAccount = useVornStore((state) => state.user?.hasBillingAccount);
  const { openBugReportModal, signOut } = useStore.getState();
  return (
    <>
      {hasBillingAccount && (
        <MenuRow icon={<CreditCard size={15} />} label="Manage account" onClick={openManageBilling} />
      )}
      <MenuRow icon={<Bug size={15} />} label="Report issue" onClick={openBugReportModal} />
      <MenuDivider />
      <MenuRow icon={<LogOut size={15} />} label="Sign Out" onClick={signOut} />
    </>
  );
}

const DAY_MS = 86_400_000;

/** Shows how many days are left of a better plan on trial. Disappears when they are over. */
export function PromoBadge({ expiresAt, onClick }: { expiresAt: string; onClick(): void }) {
  const days = Math.ceil((Date.parse(expiresAt) - Date.now()) / DAY_MS);
  if (!(days > 0)) return null;
  return (
    <button
      type="button"
      onClick={onClick}
      className="rounded-large border-line-faint bg-surface-page duration-hover hover:border-line mt-1 block w-full border px-2.5 py-2 text-left transition-colors"
    >
      <span className="text-small text-highlight block truncate">Free month of Max, on us</span>
      <span className="text-small text-faint block truncate">
        {days === 1 ? 'Your trial ends today' : `${days} more days until your trial ends`}
      </span>
    </button>
  );
}

interface AccountFaceProps {
  name: string | null | undefined;
  plan: string | null | undefined;
  /** A URL that an `img` can show as it is. */
  picture: string | null;
}

/** A person's picture, name and plan. Without a picture, the initial of their name takes its place. */
export function AccountFace({ name, plan, picture }: AccountFaceProps) {
  return (
    <>
      {picture ? (
        <img src={picture} alt="" draggable={false} className="size-7 shrink-0 rounded-full object-cover" />
      ) : (
        <span
          aria-hidden="true"
          className="bg-surface-active text-highlight text-small flex size-7 shrink-0 items-center justify-center rounded-full font-medium"
        >
          {name ? capitalised(name, 1) : '?'}
        </span>
      )}
      <span className="min-w-0">
        <span className="text-normal text-highlight block truncate leading-4">{name || 'User'}</span>
        <span className="text-small text-faint block h-4 truncate leading-4">
          {plan && `${capitalised(plan)} Plan`}
        </span>
      </span>
    </>
  );
}

/** Returns the text, or its first `length` letters, with a capital first letter. An emoji counts as one letter. */
function capitalised(text: string, length?: number): string {
  const [first = '', ...rest] = text;
  return [first.toUpperCase(), ...rest].slice(0, length).join('');
}
