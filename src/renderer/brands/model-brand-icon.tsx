/*
 * Turns a model's maker into a small labelled icon. `ModelBrandIcon` picks a component from a
 * table by brand and passes it the size; most of these components only hand a path to `Mark`,
 * which sets the common stroke.
 */
import { Cpu } from 'lucide-react';
import { GoogleLogo } from './google-logo';
import { LogoDrawing, type LogoProps } from './logo';
import { brandDisplayName, type ModelBrand } from './model-brands';
import { TamselSearchIcon } from './tamsel-search-icon';

type IconProps = Pick<LogoProps, 'size'>;

/** The maker's star, which stands for its models. */
const TamselIcon = ({ size = 16 }: IconProps) => <TamselSearchIcon size={size} strokeWidth={2.4} />;

/** A mark drawn as strongly as the outline icons beside it in a menu. */
const Mark = ({ size, path }: IconProps & { path: string }) => (
  <LogoDrawing size={size} strokeWidth={2}>
    <path d={path} />
  </LogoDrawing>
);

const AnthropicIcon = (props: IconProps) => <Mark {...props} path="M3 20 9 4l6 16M5.3 14h7.4M15 4l6 16" />;
const OpenAIIcon = (props: IconProps) => (
  <Mark {...props} path="M12 3l7.8 4.5v9L12 21l-7.8-4.5v-9ZM12 8.5l3 1.75v3.5l-3 1.75-3-1.75v-3.5Z" />
);
const MoonshotIcon = (props: IconProps) => (
  <Mark {...props} path="M20 14.5A8.5 8.5 0 1 1 9.5 4a7 7 0 0 0 10.5 10.5ZM17 3v4M15 5h4" />
);
const MiniMaxIcon = (props: IconProps) => <Mark {...props} path="M4 10v4M8 6v12M12 9v6M16 4v16M20 10v4" />;
const DeepSeekIcon = (props: IconProps) => (
  <Mark {...props} path="M3 11c0 5 4 8 8.5 8 5 0 8-3.5 8-8 1.5-.5 2-2 2-3.5-3 1-5-.5-6 1.5C13 7 3 5 3 11ZM9 12.5h.01" />
);
const ZaiIcon = (props: IconProps) => <Mark {...props} path="M5 5h14L5 19h14" />;
/**
 * The second stroke stops at 13.5 10.3 and goes on at 10.5 13.7, which leaves a gap around the
 * first.
 */
const XaiIcon = (props: IconProps) => <Mark {...props} path="M5 4l14 16M19 4l-5.5 6.3M10.5 13.7 5 20" />;
/**
 * One closed line that starts at 12 12 and crosses itself there.
 */
const MetaIcon = (props: IconProps) => (
  <Mark
    {...props}
    path="M12 12c-2-4-3.5-5.5-5.5-5.5S3 9 3 12s1.5 5.5 3.5 5.5S10 16 12 12s3.5-5.5 5.5-5.5S21 9 21 12s-1.5 5.5-3.5 5.5S14 16 12 12Z"
  />
);
const CpuIcon = ({ size }: IconProps) => <Cpu size={size} strokeWidth={1.5} />;

/**
 * The `Record` type demands an entry for each brand, so a new one in `model-brands` fails to
 * compile until it has an icon here.
 */
const ICONS: Readonly<Record<ModelBrand, typeof TamselIcon>> = {
  anthropic: AnthropicIcon,
  openai: OpenAIIcon,
  moonshot: MoonshotIcon,
  minimax: MiniMaxIcon,
  deepseek: DeepSeekIcon,
  qwen: CpuIcon,
  zai: ZaiIcon,
  xai: XaiIcon,
  meta: MetaIcon,
  google: GoogleLogo,
  tamsel: TamselIcon,
  unknown: CpuIcon,
};

interface ModelBrandIconProps extends IconProps {
  brand: ModelBrand;
  className?: string;
}

/** The mark of a model's maker. */
export function ModelBrandIcon({ brand, size = 16, className = '' }: ModelBrandIconProps) {
  const Icon = ICONS[brand];
  // The drawings made with `LogoDrawing` are hidden from screen readers, so the span carries the
  // name: `zai` reads as "Z.ai logo".
  return (
    <span role="img" aria-label={`${brandDisplayName(brand)} logo`} className={`inline-flex ${className}`}>
      <Icon size={size} />
    </span>
  );
}
