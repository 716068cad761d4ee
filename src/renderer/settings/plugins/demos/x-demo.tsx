/*
 * Draws three pictures of X: a single post, an account, and a list of posts. The card name picks
 * both the tile's label and its content, and all texts and counts are constants. Small pieces for
 * the avatar, the name with its badge and an icon with a count are shared between the cards.
 * Nothing here is a real control: what looks like a button or link is plain text, so that the
 * pictures never take the focus.
 */
import { BadgeCheck, Bookmark, Calendar, Heart, type LucideIcon, MessageCircle, Repeat2, Share } from 'lucide-react';
import { ViewsIcon } from '../../../connectors/x/views-icon';
import { DemoCard, DemoTile } from './demo-tile';
import edda from './faces/edda.svg';
import mara from './faces/mara.svg';
import ottoline from './faces/ottoline.svg';
import tamsel from './faces/tamsel.svg';
import tobias from './faces/tobias.svg';

/**
 * The order here is the order in the gallery. The names are also the keys of `LABELS` and the type
 * of the `card` prop.
 */
export const X_DEMO_CARDS = ['tweet', 'profile', 'list'] as const;

const SAMPLE_AUTHOR = 'Mara Finch';

/** The writers and their tweets are invented. Their handles have a hyphen, which no real account can have. */
const WRITERS = [
  {
    name: 'Edda Quill',
    handle: '@edda-quill',
    avatar: edda,
    age: '1851',
    text: 'A letter is a short walk to a far house.',
    reply: '1.4K',
    rt: '22K',
    like: '138K',
    views: '6.2M',
  },
  {
    name: 'Tobias Fenn',
    handle: '@tobias-fenn',
    avatar: tobias,
    age: '1788',
    text: 'Rain is a better editor than I am.',
    reply: '902',
    rt: '9.8K',
    like: '71K',
    views: '3.1M',
  },
  {
    name: 'Ottoline March',
    handle: '@ottoline-march',
    avatar: ottoline,
    age: '1902',
    text: 'The last page knew it before I did.',
    reply: '618',
    rt: '7.3K',
    like: '54K',
    views: '2.4M',
  },
];

/**
 * Read out in place of the picture. Each text contains "vorn", by which the tests find the tiles.
 */
const LABELS = {
  tweet: 'A post on X, shown by vorn',
  profile: 'An account on X, shown by vorn',
  list: 'Posts on X, listed by vorn',
};

interface XPluginDemoProps {
  card: (typeof X_DEMO_CARDS)[number];
  bg: string;
}

/**
 * The list is what remains after the other two names, so a new card needs its own condition before
 * it.
 */
export const XPluginDemo = ({ card, bg }: XPluginDemoProps) => (
  <DemoTile label={LABELS[card]} bg={bg}>
    {card === 'tweet' ? <TweetEmbedCard /> : card === 'profile' ? <ProfileCard /> : <TweetListCard />}
  </DemoTile>
);

/**
 * The time and the views are fixed text. The last icon has no count, and `justify-between` spreads
 * all five over the width of the card.
 */
const TweetEmbedCard = () => (
  <DemoCard className="p-4">
    <div className="flex items-center gap-2.5">
      <Avatar px={36} src={mara} />
      <div>
        <NameRow name={SAMPLE_AUTHOR} />
        <p className="text-dim">@mara-finch</p>
      </div>
    </div>
    <p className="text-large text-highlight pt-3">
      Nobody remembers who was first at the pier. They remember who held the rope.
    </p>
    <p className="text-dim pt-2.5">
      10:42 AM · Nov 6, 2012 · <b className="text-highlight font-semibold">1.2M</b> Views
    </p>
    <div className="text-small text-dim border-line-faint mt-3 flex justify-between border-t pt-3">
      <Stat icon={MessageCircle} count="412" />
      <Stat icon={Repeat2} count="2.1K" />
      <Stat icon={Heart} count="14K" />
      <Stat icon={Bookmark} count="3.8K" />
      <Stat icon={Share} />
    </div>
  </DemoCard>
);

/**
 * "Follow" is a `span` with the colours of a button, because a real button could take the focus.
 * The `[&_b]` classes on the last paragraph style both numbers in one place. This avatar is the
 * only one cropped around its centre.
 */
const ProfileCard = () => (
  <DemoCard className="p-4">
    <div className="flex items-center gap-2.5">
      <Avatar px={34} src={tamsel} center />
      <div className="flex-1">
        <NameRow name="Tamsel" />
        <p className="text-dim">@tamsel</p>
      </div>
      <span className="bg-button text-on-button flex h-7 items-center rounded-full px-3.5 font-medium">Follow</span>
    </div>
    <p className="pt-3">We make vorn, who does the work beside yours.</p>
    <p className="text-dim flex items-center gap-1.5 pt-2">
      <Calendar size={14} aria-hidden="true" />
      Joined May 2024
    </p>
    <p className="text-dim [&_b]:text-highlight flex gap-4 pt-2 [&_b]:font-semibold">
      <span>
        <b>12</b> Following
      </span>
      <span>
        <b>340</b> Followers
      </span>
    </p>
  </DemoCard>
);

/**
 * The writers appear in the order of the array. Their handles serve as React keys and must differ,
 * and each writer's fields are spread into the props of the row.
 */
const TweetListCard = () => (
  <DemoCard className="divide-line-faint divide-y">
    {WRITERS.map((writer) => (
      <TweetListRow key={writer.handle} {...writer} />
    ))}
  </DemoCard>
);

/**
 * The props have the type of an element of `WRITERS`, so a field added there can be used here
 * without another declaration. `min-w-0` lets the column become narrower than its content. As the
 * name doesn't shrink, a handle that is too long is cut before it. Bookmark and share stand
 * together in one `span`, so `justify-between` treats them as a single item.
 */
const TweetListRow = ({ name, handle, avatar, text, age, reply, rt, like, views }: (typeof WRITERS)[number]) => (
  <div className="flex gap-2.5 px-3 py-2">
    <Avatar px={34} src={avatar} />
    <div className="min-w-0 flex-1">
      <div className="text-dim flex gap-1.5 whitespace-nowrap">
        <NameRow name={name} />
        <span className="truncate">{handle}</span>·<span>{age}</span>
      </div>
      <p className="text-highlight">{text}</p>
      <div className="text-small text-dim flex justify-between pt-1">
        <Stat icon={MessageCircle} count={reply} />
        <Stat icon={Repeat2} count={rt} />
        <Stat icon={Heart} count={like} />
        <Stat icon={ViewsIcon} count={views} />
        <span className="flex gap-2">
          <Stat icon={Bookmark} />
          <Stat icon={Share} />
        </span>
      </div>
    </div>
  </div>
);

/**
 * Adds the badge to whatever name it gets, so don't use it for an account that should appear
 * without one. The icon is hidden from screen readers.
 */
const NameRow = ({ name }: { name: string }) => (
  <span className="text-highlight flex shrink-0 items-center gap-1 font-semibold">
    {name}
    <BadgeCheck size={16} aria-hidden="true" className="fill-x-accent text-surface-raised" />
  </span>
);

/**
 * The size is set inline because it differs between cards. An image that isn't square is cropped
 * to fill the circle, and by default its top is kept, so that a face in the upper part stays
 * visible. `alt` is empty since the name stands beside it.
 */
const Avatar = ({ px, src, center = false }: { px: number; src: string; center?: boolean }) => (
  <img
    src={src}
    alt=""
    style={{ width: px, height: px }}
    className={`shrink-0 rounded-full object-cover ${center ? 'object-center' : 'object-top'}`}
  />
);

/**
 * Counts are strings that are already shortened, such as "1.4K", and are shown as they are.
 * Without one, only the icon is drawn. The type names `ViewsIcon` separately because it isn't one
 * of the Lucide icons.
 */
const Stat = ({ icon: Icon, count }: { icon: LucideIcon | typeof ViewsIcon; count?: string }) => (
  <span className="flex items-center gap-1 tabular-nums">
    <Icon size={14} aria-hidden="true" />
    {count}
  </span>
);
