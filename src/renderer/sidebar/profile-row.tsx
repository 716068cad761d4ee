import { Bug, CreditCard, LogOut } from 'lucide-react';
import type { ReactNode } from 'react';
import { Dropdown } from '../components/ui/menus/dropdown';
import { MenuDivider, MenuRow } from '../components/ui/menus/menu-rows';
import { useLinkImage } from '../markdown/images/use-link-image';
import { openManageBilling } from '../settings/open-manage-billing';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { AccountFace } from './account-face';
import { PromoBadge } from './promo-badge';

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
