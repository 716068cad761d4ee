import { openEmptyWindow } from './empty-window';

// A program of its own, as the application is one. Its argument is the profile's folder.
const shell = await openEmptyWindow(process.argv[2] ?? '');
console.log('painted');
process.once('SIGTERM', async () => {
  await shell.quit();
  process.exit();
});
