import { openEmptyWindow } from './empty-window';

// A program of its own, like the application. Its argument is the folder of its profile.
const shell = await openEmptyWindow(process.argv[2] ?? '');
console.log('painted');
process.once('SIGTERM', async () => {
  await shell.quit();
  process.exit();
});
