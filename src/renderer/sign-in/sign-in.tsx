import { Gate } from './gate';
import { LoginNotice } from './login-notice';
import { LoginView } from './login-view';
import { RepeatingLinesBg } from './repeating-lines-bg';
import wordmark from './tamsel-wordmark.svg';

/** `isLeaving`: the session is about to take its place. */
export function SignIn({ isLeaving }: { isLeaving: boolean }) {
  return (
    <Gate>
      <RepeatingLinesBg />
      {/* The card stands in the middle. Only in a low window it makes room for what is said below it. */}
      <div className="relative flex h-full flex-col items-center py-4">
        <div className="flex-1" />
        <AuthCard>
          <LoginView />
        </AuthCard>
        <div className="flex-1">{!isLeaving && <LoginNotice />}</div>
      </div>
      {!isLeaving && <TamselCorner />}
    </Gate>
  );
}

function AuthCard({ children }: { children: React.ReactNode }) {
  return (
    <div className="bg-brand-ink shadow-modal h-85 min-h-60 w-110 overflow-clip rounded-[24px] outline-1 outline-white/10">
      <div className="size-full transition-opacity duration-350 ease-out motion-safe:starting:opacity-0">
        {children}
      </div>
    </div>
  );
}

function TamselCorner() {
  return <img alt="Tamsel" src={wordmark} className="absolute right-6 bottom-5 h-6" />;
}
