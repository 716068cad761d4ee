const page = `<!doctype html>
<meta charset="utf-8">
<title>Vorn</title>
<style>
  :root { color-scheme: light dark; }
  body {
    display: grid; place-content: center; margin: 0; height: 100vh; text-align: center;
    font: 14px/1.5 system-ui, sans-serif; user-select: none; -webkit-app-region: drag;
    color: light-dark(#161615, #f4f4ee); background: light-dark(#fbfbf8, #141414);
  }
  h1 { margin: 0 0 4px; font-size: 16px; font-weight: 600; }
  p { margin: 0; opacity: 0.7; }
</style>
<h1>Something went wrong</h1>
<p>Quit and reopen Vorn to recover.</p>
`;

/**
 * The page that a window shows when the application's page keeps crashing. It needs no script, file or bridge, since
 * these may be the problem.
 */
export const SAFE_SCREEN_URL = `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
