/*
 * Checks what the gateway keeps for an account: settings, feature flags, the plan, the changelog
 * and quotas. Each test opens a gateway, signs in, changes something through the API functions and
 * reads it back, often by another route or device than the one that wrote it. The last two tests
 * post to `/_occasions` to put the gateway into a state that they then read as a user would.
 */
import { openGateway, send } from '@vorn/gateway/test-client';
import { billing } from '@vorn/gateway-api/billing';
import { changelog } from '@vorn/gateway-api/changelog';
import { models } from '@vorn/gateway-api/models';
import { SessionSchema, sessionInfo } from '@vorn/gateway-api/session';
import { usage } from '@vorn/gateway-api/usage';
import { expect, test } from 'vitest';
import { chooseInBrowser } from './browser';
import { signIn } from './sign-in';

test('what the user sets on one device is so on all of theirs', async () => {
  const url = await openGateway();
  // The first two sign-ins are the same person on two devices, and the third, with 1, is somebody
  // else. Writes go through `desk`, so what `laptop` reads must have come from the gateway.
  const [desk, laptop, other] = await Promise.all([signIn(url), signIn(url), signIn(url, 1)]);
  const [first, second] = await models.list(desk.http);
  expect(await models.getSettings(desk.http)).toMatchObject({
    modelId: null,
    hasCompletedOnboarding: false,
    subagentSelection: { modelId: first?.modelId },
    lastSeenChangelogAt: null,
  });

  await models.setSelected(desk.http, second?.modelId ?? '');
  await models.updateSettings(desk.http, {
    globalInstructions: 'Be brief.',
    timezone: 'Asia/Kolkata',
    hiddenModels: [first?.modelId ?? ''],
    hasCompletedOnboarding: true,
    subagentSelection: { modelId: second?.modelId ?? '', enableThinking: false, reasoningPro: false },
  });
  // Settings left out of an update stay as they were, while an explicit null clears one. The
  // timezone from the update before must therefore survive here, and the instructions must not.
  await models.updateSettings(desk.http, { markChangelogSeen: true, globalInstructions: null });
  // `toEqual` fails on a setting that isn't listed here, but treats `reasoningEffort: undefined`
  // like a missing key.
  expect(await models.getSettings(laptop.http)).toEqual({
    modelId: second?.modelId,
    bypassQuota: false,
    hasCompletedOnboarding: true,
    shareUsageData: true,
    globalInstructions: null,
    timezone: 'Asia/Kolkata',
    hiddenModels: [first?.modelId],
    subagentSelection: {
      modelId: second?.modelId,
      enableThinking: false,
      reasoningEffort: undefined,
      reasoningPro: false,
    },
    lastSeenChangelogAt: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
  });
  expect(await models.getSettings(other.http)).toMatchObject({ modelId: null, timezone: null });

  await expect(models.updateSettings(desk.http, { timezone: 'Etc/Unknown' })).rejects.toMatchObject({ status: 400 });
  await expect(models.setSelected(desk.http, 'gone')).rejects.toMatchObject({ code: 'MODEL_NOT_FOUND' });
  // Null is a valid choice that clears the selection, unlike the unknown id just refused.
  await models.setSelected(desk.http, null);
  expect(await models.getSettings(laptop.http)).toMatchObject({ modelId: null });
});

test('a feature that the user switches stays switched', async () => {
  const url = await openGateway();
  const { http } = await signIn(url);
  const session = async () => SessionSchema.parse(await http.json('GET', '/api/session'));
  const { flags, flagLabels } = await session();
  // The keys are compared as arrays, so the labels must come in the order of the flags too.
  expect(Object.keys(flagLabels)).toEqual(Object.keys(flags));
  // The answer must hold the whole set with one flag flipped. The session is then fetched anew,
  // which shows that the change was stored and not merely echoed.
  expect(await sessionInfo.setFlagOverride(http, 'goals', !flags.goals)).toEqual({ ...flags, goals: !flags.goals });
  expect((await session()).flags.goals).toBe(!flags.goals);
  await expect(sessionInfo.setFlagOverride(http, 'nonsense', true)).rejects.toMatchObject({ status: 404 });
});

test('the plan is changed in the browser, which leads back', async () => {
  const { http, client } = await signIn(await openGateway());
  const live = client.connect('/ws/notifications');
  // The socket must be connected before the plan changes, or the notice could be sent while nobody
  // listens.
  await live.until(({ type }) => type === 'connected');

  const page = await billing.portal(http);
  expect(await chooseInBrowser(page, 'free')).toBe('vorn://billing/complete');
  expect(await live.until(({ type }) => type === 'account.plan_changed')).toMatchObject({
    payload: { from_plan: 'pro', to_plan: 'free' },
  });
  const { user } = SessionSchema.parse(await http.json('GET', '/api/session'));
  expect(user).toMatchObject({ plan: 'free', hasBillingAccount: true });
  // The page serves for one choice. The second visit already fails when the page is fetched, so
  // “max” is never posted.
  await expect(chooseInBrowser(page, 'max')).rejects.toThrow('410');
});

test('the changelog comes with its pictures', async () => {
  const url = await openGateway();
  const entries = await changelog.list((await signIn(url)).http);
  const days = entries.map(({ publishedAt }) => publishedAt);
  // The dates are sorted as text and reversed, so the newest must come first.
  expect(days).toEqual([...days].sort().reverse());
  const pictures = entries.flatMap(({ imagePath }) => imagePath ?? []);
  // Without this, the loop below would pass when no entry has a picture.
  expect(pictures.length).toBeGreaterThan(0);
  for (const path of pictures) {
    const picture = await fetch(url + path);
    expect(picture.headers.get('content-type')).toBe('image/svg+xml');
    expect(await picture.text()).toContain('<svg');
  }
});

test('the owner of the gateway brings about an announcement and a trial', async () => {
  const url = await openGateway();
  const { http } = await signIn(url);
  const tell = (wanted: object) => send(`${url}/_occasions`, 'POST', wanted);
  await tell({ unseenAnnouncement: true, promoHours: 30 });
  const { lastSeenChangelogAt } = await models.getSettings(http);
  const [announced] = (await changelog.list(http)).filter(({ announce }) => announce);
  expect(Date.parse(lastSeenChangelogAt ?? '')).toBeLessThan(Date.parse(announced?.publishedAt ?? ''));
  const { promo } = await usage.quota(http);
  expect(promo?.plan).toBe('max');
  // Thirty hours were granted and only 29 are demanded, which leaves an hour for the time that the
  // test itself takes.
  expect(Date.parse(promo?.expiresAt ?? '')).toBeGreaterThan(Date.now() + 29 * 3_600_000);
  await tell({ promoHours: 0 });
  expect((await usage.quota(http)).promo).toBeNull();
});

test('the owner of the gateway uses up what a plan allows, and frees it again', async () => {
  const url = await openGateway();
  const { http } = await signIn(url);
  // Each call replaces the list of what is used up instead of adding to it: after “standard” and
  // “premium”, naming only “premium” brings standard back to 0, and naming nothing frees both.
  const percentAfter = async (...usedUp: string[]) => {
    await send(`${url}/_occasions`, 'POST', { usedUp });
    const { standard, premium } = await usage.quota(http);
    return [standard.usagePct, premium.usagePct];
  };
  expect(await percentAfter('standard', 'premium')).toEqual([100, 100]);
  expect(await percentAfter('premium')).toEqual([0, 100]);
  // This has to be read while premium is still used up, since the last call below frees it.
  const unfunded = (await models.list(http)).filter(({ funding }) => funding === 'none');
  expect(unfunded.map(({ modelId }) => modelId)).toEqual(['tamsel-deep']);
  expect(await percentAfter()).toEqual([0, 0]);
});
