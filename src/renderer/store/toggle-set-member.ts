/** A new set with the member added, or without it when it was there. */
export function toggleSetMember<Member>(set: ReadonlySet<Member>, member: Member): Set<Member> {
  const toggled = new Set(set);
  if (!toggled.delete(member)) toggled.add(member);
  return toggled;
}
