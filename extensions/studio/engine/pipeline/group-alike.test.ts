import assert from 'node:assert/strict'
import { test } from 'node:test'
import { hamming } from '../reading/hamming.ts'
import { ALIKE } from '../types/numbers.ts'
import { groupAlike, type Look } from './group-alike.ts'

const BLACK = '0'.repeat(16)

function photo(id: string, phash: string, more: Partial<Look> = {}): Look {
  return { id, kind: 'image', phash, ...more }
}

/** A video whose three frames differ from black in so many bits. */
function video(id: string, seconds: number, bits = [0, 0, 0], more: Partial<Look> = {}): Look {
  const vhash = bits
    .map((count) => (2n ** BigInt(count) - 1n).toString(16).padStart(16, '0'))
    .join()
  return { id, kind: 'video', seconds, vhash, ...more }
}

for (const [why, looks, groups] of [
  [
    'copies are the same, whatever they are',
    [
      { id: 'b', kind: 'sound', sha256: 'x' },
      { id: 'c', kind: 'sound', sha256: 'y' },
      { id: 'a', kind: 'sound', sha256: 'x' },
    ],
    ['exact 100 a,b'],
  ],
  [
    'photos that differ a little are near, also over another',
    [
      photo('a', BLACK),
      photo('b', `${BLACK.slice(1)}3`),
      photo('c', `${BLACK.slice(2)}3f`, { parent: 'a' }),
    ],
    ['near 95.3 a,b,c'],
  ],
  [
    'clips of one source and the source aren’t, but for the same ones',
    [
      photo('a', BLACK),
      photo('b', BLACK, { parent: 'a', sha256: 'x' }),
      photo('c', BLACK, { parent: 'a', sha256: 'x' }),
      photo('d', BLACK, { parent: 'a' }),
    ],
    ['exact 100 b,c'],
  ],
  [
    'they are with others, who bring them together',
    [photo('a', BLACK), photo('b', BLACK, { parent: 'a' }), photo('c', BLACK)],
    ['near 100 a,b,c'],
  ],
  [
    'videos may differ by a fiftieth of their length',
    [video('a', 100), video('b', 101.5)],
    ['near 100 a,b'],
  ],
  ['… and not by more', [video('a', 100), video('b', 103)], []],
  ['each frame counts', [video('a', 9), video('b', 9, [13, 0, 0])], []],
  ['… and all together', [video('a', 9), video('b', 9, [9, 8, 8])], []],
  [
    'their distance is that of a frame',
    [video('a', 9), video('b', 9, [12, 6, 6])],
    ['near 87.5 a,b'],
  ],
] as [string, Look[], string[]][]) {
  test(why, () => {
    const lines = groupAlike(looks).map(
      ({ kind, similarity, members }) => `${kind} ${similarity} ${members}`,
    )
    assert.deepEqual(lines, groups)
  })
}

test('photos are grouped as if each were compared with each other', () => {
  // Numbers that look random and are the same each time.
  let seed = 1
  const below = (most: number) => {
    seed = (seed * 48_271) % 0x7fffffff
    return seed % most
  }
  const hashes = Array.from({ length: 40 }, () => BigInt(below(2 ** 30)) << BigInt(below(34)))
  const photos = Array.from({ length: 600 }, (_, at) => {
    let hash = hashes[below(hashes.length)] ?? 0n
    for (let flips = below(6); flips > 0; flips--) hash ^= 1n << BigInt(below(64))
    const parent = below(3) === 0 ? `p${below(600)}` : undefined
    return photo(`p${at}`, hash.toString(16).padStart(16, '0'), { parent })
  })

  const sets = new Map(photos.map(({ id }) => [id, new Set([id])]))
  const distances: [id: string, distance: number][] = []
  for (const [at, one] of photos.entries()) {
    for (const other of photos.slice(at + 1)) {
      const distance = hamming(one.phash ?? '', other.phash ?? '')
      const areRelated =
        one.parent === other.id ||
        other.parent === one.id ||
        (one.parent !== undefined && one.parent === other.parent)
      if (distance > ALIKE.image || areRelated) continue
      distances.push([one.id, distance])
      const [set, joined] = [sets.get(one.id), sets.get(other.id)]
      if (!set || !joined || set === joined) continue
      for (const id of joined) sets.set(id, set.add(id))
    }
  }
  const expected = [...new Set(sets.values())]
    .filter(({ size }) => size > 1)
    .map((set) => {
      const own = distances.filter(([id]) => set.has(id)).map(([, distance]) => distance)
      const mean = own.reduce((sum, distance) => sum + distance, 0) / own.length
      const similarity = Math.round((1 - mean / 64) * 1000) / 10
      return { kind: 'near', similarity, members: [...set].sort() }
    })
  const inOrder = (groups: { members: string[] }[]) =>
    groups.toSorted((one, other) => (one.members.join() < other.members.join() ? -1 : 1))
  assert.ok(expected.length > 20)
  assert.deepEqual(inOrder(groupAlike(photos)), inOrder(expected))
})
