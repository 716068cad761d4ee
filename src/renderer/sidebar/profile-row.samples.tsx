import { AccountFace, PromoBadge } from './profile-row';

export const title = 'Account';

const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><path fill="#7fb7be" d="M0 0h2v2H0z"/><circle cx="1" cy="1.6" r=".9" fill="#1f4a52"/></svg>')}`;
const FACES = [
  { name: 'Mira Holt', plan: 'pro', picture: null },
  { name: 'Jonas with a name that is much too long for it', plan: 'max', picture: PICTURE },
  { name: null, plan: null, picture: null },
];
const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();

export default function ProfileSamples() {
  return (
    <div className="bg-surface-chrome rounded-card w-60 p-2">
      {FACES.map((face) => (
        <div key={face.name} className="flex h-13 items-center gap-2 px-2">
          <AccountFace {...face} />
        </div>
      ))}
      <PromoBadge expiresAt={inHours(70)} onClick={() => {}} />
      <PromoBadge expiresAt={inHours(5)} onClick={() => {}} />
    </div>
  );
}
