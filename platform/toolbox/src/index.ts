import { runSupervised } from './program';

const option = process.argv[2];
if (option === '--version') console.log(__VORN_CLIENT_VERSION__);
else if (option === '--supervised') runSupervised();
else {
  console.error('Start the toolbox with --supervised, or ask it for its --version.');
  process.exitCode = 2;
}
