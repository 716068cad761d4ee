import { createRoot } from 'react-dom/client';
import { Gallery } from './gallery';
import '../styles/app.css';

document.documentElement.classList.toggle('dark', new URLSearchParams(location.search).has('dark'));

createRoot(document.getElementById('root') as HTMLElement).render(<Gallery />);
