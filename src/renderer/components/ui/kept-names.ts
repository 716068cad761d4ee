/**
 * Names groups for React, which keeps an element for as long as its key stays. A group keeps its name while any of its
 * members is left, whatever joins it on either side.
 */
export function createKeptNames<Member>(): (groups: readonly (readonly Member[])[]) => number[] {
  const names = new Map<Member, number>();
  let count = 0;
  return (groups) => {
    const taken = new Set<number>();
    return groups.map((members) => {
      const isFree = (member: Member) => names.has(member) && !taken.has(names.get(member) as number);
      const known = members.find(isFree);
      const name = known === undefined ? ++count : (names.get(known) as number);
      taken.add(name);
      for (const member of members) if (names.get(member) !== name) names.set(member, name);
      return name;
    });
  };
}
