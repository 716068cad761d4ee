import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { useStore } from '../store/app-store';
import { fetchSession } from '../store/session/fetch-session';
import { currentRuntime, onRuntimeChange } from '../store/session/running-session';
import { Button, Problem } from './controls';

/** Goes on with the stored sign-in. With `sign-in=1` in its address, the page then signs in by itself, once. */
export function useSignIn() {
  const [isSigningIn, setIsSigningIn] = useState(false);
  const signIn = async () => {
    setIsSigningIn(true);
    await logIn();
    setIsSigningIn(false);
  };
  const start = useEffectEvent(async () => {
    await useStore.getState().checkAuth();
    if (takeWishToSignIn() && useStore.getState().isAuthenticated === false) await signIn();
  });
  useEffect(() => void start(), []);
  return { isSigningIn, signIn };
}

function takeWishToSignIn(): boolean {
  const address = new URL(location.href);
  const isWished = address.searchParams.get('sign-in') === '1';
  address.searchParams.delete('sign-in');
  history.replaceState(null, '', address);
  return isWished;
}

async function logIn() {
  const { login, addToast } = useStore.getState();
  const tell = (description: string) => addToast({ title: 'Login failed', description, type: 'error' });
  try {
    const result = await login(() => {});
    if (!result.success && !result.cancelled) tell(result.error);
  } catch (error) {
    console.error('[sign-in]', error);
    tell('Unexpected error during sign-in. Please try again.');
  }
}

export function SignIn({ isSigningIn, signIn }: ReturnType<typeof useSignIn>) {
  const [isReachable, setIsReachable] = useState<boolean | null>(null);
  // A user who signs out leaves nothing behind.
  const isExpected = useStore((state) => state.navStateScope !== null);
  const isBackFromBrowser = useSyncExternalStore(onRuntimeChange, currentRuntime) !== null;
  const askGateway = async () => {
    // It refuses a call without a token, which is an answer too.
    setIsReachable((await fetchSession('')).state !== 'unreachable');
  };
  const onRest = useEffectEvent(askGateway);
  useEffect(() => {
    if (!isSigningIn) void onRest();
  }, [isSigningIn]);
  const tryAgain = async () => {
    await useStore.getState().checkAuth();
    await askGateway();
  };

  // Whoever did not sign out is not to sign in again only because the gateway is away.
  const isUndecided = isExpected && isReachable === null;
  if (isSigningIn ? isBackFromBrowser : isUndecided) return <p role="status">Loading …</p>;
  if (isSigningIn) {
    return (
      <>
        <p role="status">Go on in your browser.</p>
        <Button name="Cancel" onClick={() => desktopBridge.cancelPkceLogin()} />
      </>
    );
  }
  return (
    <>
      {isReachable && isExpected && <p>Your sign-in has ended. Sign in to go on where you were.</p>}
      {isReachable === false && (
        <>
          <Problem text="The gateway can't be reached." />
          <Button name="Try again" onClick={tryAgain} />
        </>
      )}
      <Button name="Sign in" onClick={signIn} />
    </>
  );
}
