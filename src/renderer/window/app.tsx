import { useEffect, useLayoutEffect, useState } from 'react';
import { ReportIssueModal } from '../bug-reports/report-issue-modal';
import { keepPulsesInStep } from '../components/ui/motion/keep-pulses-in-step';
import { useEmacsKeys } from '../keys/emacs-keys';
import { Toaster } from '../notices/toaster';
import { AccountDisabledView } from '../sign-in/account-disabled-view';
import { Loading } from '../sign-in/loading-screen';
import { resumeSignIn, SignIn } from '../sign-in/sign-in';
import { UpdateRequiredView } from '../sign-in/update-required-view';
import { useStore } from '../store/app-store';
import { SessionMarkdownSources } from '../store/markdown-sources';
import { SessionScope } from '../store/session/session-scope';
import { type Stage, useStage } from '../store/sign-in/stage';
import { followColorScheme } from './color-scheme';
import { useDesktopCommands } from './follow-desktop';
import { useColorSchemeShortcut } from './keyboard-shortcuts';
import { LeaveQuestion } from './leave-question';
import { SessionSurfaces } from './session-surfaces';
import { followUpdates } from './updates';

/** How long the sign-in card fades into the session. */
const ENTERING_MS = 450;

/** The whole window, signed in or not. All screens are in one tree, so that what stays visible is not mounted anew. */
export function App() {
  const { screen, isEntering } = useScreen();
  useLayoutEffect(followColorScheme, []);
  useColorSchemeShortcut();
  useEmacsKeys();
  useDesktopCommands();
  useEffect(followUpdates, []);
  useEffect(keepPulsesInStep, []);
  useEffect(() => void resumeSignIn(), []);
  return (
    <>
      {screen === 'session' && (
        <div
          // Isolated, so that nothing in it lies above the sign-in card. Fixed, so that nothing that is too high for a low
          // window can scroll it. A clip would keep `useNearViewport` from seeing what is about to come into view.
          className={`bg-surface-page fixed inset-0 isolate ${isEntering ? 'duration-scene transition-opacity ease-out starting:opacity-0' : ''}`}
        >
          <SessionScope>
            <SessionMarkdownSources>
              <SessionSurfaces />
            </SessionMarkdownSources>
          </SessionScope>
        </div>
      )}
      {(screen === 'signIn' || isEntering) && (
        <div
          inert={isEntering}
          className={`duration-scene absolute inset-0 transition-opacity ease-out ${isEntering ? 'opacity-0' : ''}`}
        >
          <SignIn isLeaving={isEntering} />
        </div>
      )}
      {screen === 'accountDisabled' && <AccountDisabledView />}
      {screen === 'updateRequired' && <UpdateRequiredView />}
      <LeaveQuestion />
      {screen === 'loading' ? (
        <Loading />
      ) : (
        <>
          <ReportIssueModal />
          {/* The key changes at a sign-out, since toasts that the pointer holds may name threads of the user who left. */}
          <Toaster key={screen === 'session' ? 'signedIn' : 'signedOut'} isSignedOut={screen !== 'session'} />
        </>
      )}
    </>
  );
}

type Screen = 'accountDisabled' | 'updateRequired' | 'loading' | 'signIn' | 'session';

/** `isEntering` is true while the sign-in card fades into the session, beginning with the session's first frame. */
function useScreen() {
  const stage = useStage();
  const isSignedOut = useStore((state) => state.isAuthenticated === false);
  const [latest, setLatest] = useState<Screen>('loading');
  const [isEntering, setIsEntering] = useState(false);
  // Once the user has seen the sign-in card, it stays while the window loads.
  const screen = screenOf(stage, isSignedOut || latest === 'signIn' ? 'signIn' : 'loading');
  if (screen !== latest) {
    setLatest(screen);
    setIsEntering(screen === 'session' && latest === 'signIn');
  }
  useEffect(() => {
    if (!isEntering) return;
    const timer = setTimeout(() => setIsEntering(false), ENTERING_MS);
    return () => clearTimeout(timer);
  }, [isEntering]);
  return { screen, isEntering };
}

function screenOf(stage: Stage, whileWaiting: Screen): Screen {
  switch (stage) {
    case 'accountDisabled':
      return 'accountDisabled';
    case 'versionRetired':
      return 'updateRequired';
    case 'ready':
      return 'session';
    case 'checking':
    case 'loading':
      return whileWaiting;
    default:
      return 'signIn';
  }
}
