import { useStore } from '../app-store';

/** Continues the stored sign-in. If that is impossible and the page's address has `sign-in=1`, begins a new one, once. */
export async function resumeSignIn() {
  await useStore.getState().checkAuth();
  if (takeWishToSignIn() && useStore.getState().isAuthenticated === false) await signIn();
}

function takeWishToSignIn(): boolean {
  const address = new URL(location.href);
  const isWished = address.searchParams.get('sign-in') === '1';
  address.searchParams.delete('sign-in');
  history.replaceState(null, '', address);
  return isWished;
}

/** Signs in through the user's browser, unless the stored sign-in is still valid. Tells the user when it fails. */
export async function signIn() {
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
