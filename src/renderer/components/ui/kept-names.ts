/**
 * Names groups for React, which keeps an element for as long as its key stays. A group keeps its name while any of its
 * members is left, whatever joins it on either side.
 */
export function createKeptNames<Member>(): (groups: readonly (readonly Member[])[]) => number[] {
  let names = new Map<Member, number>();
  let count = 0;
  return (groups) => {
    const next = new Map<Member, number>();
    const taken = new Set<number>();
    const result = groups.map((members) => {
      let name: number | undefined;
      for (const member of members) {
        name = names.get(member);
        if (name !== undefined && !taken.has(name)) break;
        name = undefined;
      }
      name ??= ++count;
      taken.add(name);
      for (const member of members) next.set(member, name);
      return name;
    });
    names = next;
    return result;
  };
}
