/**
 * Sets of numbers below `size`, each alone at first, that grow together by pairs. A set keeps how many
 * pairs joined it and how far apart they were in all, but no pair: ten thousand black photos have
 * fifty million.
 */
export function joinedSets(size: number) {
  const above = Int32Array.from({ length: size }, (_, member) => member)
  const pairs = new Float64Array(size)
  const distances = new Float64Array(size)

  /** The member that stands for its set. */
  function headOf(member: number): number {
    let at = member
    let next = above[at] ?? at
    while (next !== at) {
      const further = above[next] ?? next
      above[at] = further
      at = next
      next = further
    }
    return at
  }

  function add(head: number, count: number, distance: number) {
    pairs[head] = (pairs[head] ?? 0) + count
    distances[head] = (distances[head] ?? 0) + distance
  }

  return {
    /** `count` pairs between the sets of two members, each so far apart. */
    join(one: number, other: number, distance: number, count = 1) {
      const head = headOf(one)
      const joined = headOf(other)
      if (head !== joined) {
        above[joined] = head
        add(head, pairs[joined] ?? 0, distances[joined] ?? 0)
      }
      add(head, count, distance * count)
    },

    /** Those with two members or more, and how far apart these are on average. */
    all(): { members: number[]; distance: number }[] {
      const sets = Map.groupBy(above.keys(), headOf)
      return [...sets]
        .filter(([, members]) => members.length > 1)
        .map(([head, members]) => {
          const count = pairs[head] || 1
          return { members, distance: (distances[head] ?? 0) / count }
        })
    },
  }
}
