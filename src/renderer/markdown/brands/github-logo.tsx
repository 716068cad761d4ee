import type { LogoProps } from './logo';

export function GithubLogo({ size = 16, ...look }: LogoProps) {
  return <svg width={size} height={size} aria-hidden="true" {...look} />;
}
