/*
 * Builds signed group records in memory, then checks how a change is pressed, verified and merged
 * with changes from another device. `after` gets the next change from `nextChange`, signs it and
 * returns a longer copy, so the shared records branch off each other without being altered.
 * `forged` skips `nextChange` and signs a change made by hand, so `verifyGroup` has to refuse it
 * by its own rules. The tables run as the file loads, so a record that can’t be built stops every
 * test after it.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ChainKind } from './chain.ts'
import { makeDeviceKey, publicOf } from './device-keys.ts'
import { changeHash, type GroupChange, groupNameOf, type UnsignedChange } from './group.ts'
import { forkWins, mergeRecords } from './group-merge.ts'
import { firstChange, type GroupPress, nextChange, signChange } from './group-presses.ts'
import { type GroupKeys, verifyFrom, verifyGroup } from './group-rules.ts'

// `changeHash` covers the fields, their order, their encoding and the signature, so with a fixed
// key and time this value holds only while all four stay the same. If it moves, devices with the
// old code compute another id for the same group.
test('a group has the id that every other device computes', () => {
  const key = 'AAECAwQFBgcAAQIDBAUGBwABAgMEBQYHAAECAwQFBgc='
  const secret = { sign: key, seal: key }
  const root = publicOf(secret).id
  const by = { handle: 'ada', device: root }
  const first = signChange(secret, firstChange({ name: 'Trip', by, root, at: 1700000000000 }))
  assert.equal(
    changeHash(first),
    '8e84e9d0ed5cc79eae045ba1bbc78fdb7f6336fe6ee8a964386806fb8aa31cd4',
  )
})

/** Each person has one computer and one phone. */
const people = new Map(
  ['ada', 'bob', 'cleo', 'dan'].map((handle) => [
    handle,
    { mac: makeDeviceKey(), web: makeDeviceKey() },
  ]),
)
function deviceOf(handle: string, kind: 'mac' | 'web' = 'mac') {
  const devices = people.get(handle)
  assert.ok(devices)
  return devices[kind]
}
/**
 * A person’s root is the id of their computer’s key, so only the "mac" device matches it.
 */
const rootOf = (handle: string) => deviceOf(handle).public.id
const by = (handle: string) => ({ handle, device: rootOf(handle) })

/**
 * Stands in for the device lists that a verifier holds. A root that isn’t this person’s gives
 * undefined, just like an unknown handle. The kind goes with each key because a phone is on the
 * list and still may not sign.
 */
const keys: GroupKeys = (handle, root) => {
  const devices = people.get(handle)
  if (!devices || root !== rootOf(handle)) return undefined
  return (['mac', 'web'] satisfies ChainKind[]).map((kind) => ({ ...devices[kind].public, kind }))
}

const founding = signChange(
  deviceOf('ada').secret,
  firstChange({ name: 'Trip', by: by('ada'), root: rootOf('ada'), at: 1 }),
)

/**
 * The press is spread last, so it overrides the defaults: `{ name: 'Mine' }` alone is a rename at
 * time 2. The result is unsigned, and a refusal comes back as a value with its reason.
 */
function pressed(head: GroupChange, handle: string, press: Partial<GroupPress>) {
  return nextChange(head, { kind: 'rename', by: by(handle), at: 2, ...press })
}

/** The record with one more change, pressed by that person. */
function after(
  record: readonly GroupChange[],
  handle: string,
  press: Partial<GroupPress>,
): GroupChange[] {
  const head = record.at(-1)
  assert.ok(head)
  const next = pressed(head, handle, press)
  // A refused press fails here with its reason, so a broken fixture isn’t mistaken for a broken
  // rule.
  assert.ok(next.ok, next.ok ? '' : next.why)
  return [...record, signChange(deviceOf(handle).secret, next.change)]
}

const add = (who: string) => ({ kind: 'add', who, root: rootOf(who) }) as const
/**
 * `withBob` holds changes 1 and 2, `three` adds 3, and `frozen` adds 4, in which the only admin
 * leaves and Bob and Cleo stay without one.
 */
const withBob = after([founding], 'ada', add('bob'))
const three = after(withBob, 'ada', add('cleo'))
const frozen = after(three, 'ada', { kind: 'leave' })

/** The record with its last change changed by hand, then rightly signed. */
function forged(
  record: readonly GroupChange[],
  change: Partial<UnsignedChange>,
  signer = deviceOf('ada'),
) {
  const [head] = record.slice(-1)
  assert.ok(head)
  // The cast hides that the old `sig` is spread in too.
  const unsigned = { ...head, ...change } as UnsignedChange
  // Signing again matters: with the old signature a forged record would fail on that, before the
  // rule that its case is about.
  return [...record.slice(0, -1), signChange(signer.secret, unsigned)]
}
/**
 * Members stand in the order they were added. The cases below reuse these entries, so each differs
 * from the right list in one respect.
 */
const [adaIn, bobIn, cleoIn] = three.at(-1)?.members ?? []
assert.ok(adaIn && bobIn && cleoIn)

// The number in a reason is the place of the first change that fails. A record of changes 1 and 3
// fails at 2, where the second was due. Bob put in with Dan’s root passes at 2 and 3, which Ada
// signed, and fails at 4, the first change Bob signs, because `keys` has no list for that handle
// and root. The case changed after signing keeps its old signature on purpose, unlike the forged
// ones.
for (const [name, record, why] of [
  ['takes two people in', three, 'holds'],
  ['names another admin', after(three, 'ada', { kind: 'admin', who: 'bob' }), 'holds'],
  ['is left by its only admin, then by another', after(frozen, 'bob', { kind: 'leave' }), 'holds'],
  ['is empty', [], '1: no changes'],
  ['isn’t a list', { 0: founding }, '1: no changes'],
  ['leaves a change out', [founding, three.at(-1)], '2: not the next change (2)'],
  [
    'follows another change',
    forged(three, { prev: 'a'.repeat(64) }),
    '3: it doesn’t follow the change before it',
  ],
  ['is of two groups', forged(three, { group: 'a'.repeat(64) }), '3: another group'],
  [
    'was changed after signing',
    [...withBob, { ...three[2], at: 9 }],
    '3: the signature doesn’t hold',
  ],
  [
    'is signed by a phone',
    forged(
      three,
      { by: { handle: 'ada', device: deviceOf('ada', 'web').public.id } },
      deviceOf('ada', 'web'),
    ),
    '3: only a work device signs a change',
  ],
  [
    'is signed with another’s device',
    forged(three, { by: { handle: 'ada', device: rootOf('bob') } }, deviceOf('bob')),
    '3: signed by a device not on their list',
  ],
  [
    'is signed by someone who was put in with another’s root',
    after(
      after(after([founding], 'ada', { ...add('bob'), root: rootOf('dan') }), 'ada', {
        kind: 'admin',
        who: 'bob',
      }),
      'bob',
      { name: 'Mine' },
    ),
    '4: signed by someone whose list isn’t held',
  ],
  [
    'takes in an admin',
    forged(three, { members: [adaIn, bobIn, { ...cleoIn, admin: true }] }),
    '3: an add puts one new member last, not an admin',
  ],
  [
    'loses somebody beside an add',
    forged(three, { members: [adaIn, cleoIn] }),
    '3: an add changes nobody else',
  ],
  [
    'renames itself beside an add',
    forged(three, { name: 'Mine' }),
    '3: only a rename changes its name',
  ],
  [
    'is made with two people',
    forged([founding], { members: [adaIn, bobIn] }),
    '1: a group is made with its maker alone, an admin',
  ],
  ['lists a member twice', forged(three, { members: [adaIn, adaIn] }), '3: a member listed twice'],
  [
    'says that somebody is no admin',
    forged(three, { members: [adaIn, { ...bobIn, admin: false }] as never }),
    '3: a member without a handle or a root',
  ],
  ['has a name with two blanks', forged([founding], { name: 'Our  trip' }), '1: no name'],
] as const) {
  test(`a group’s record that ${name}: ${why}`, () => {
    const checked = verifyGroup(record, keys)
    assert.equal(checked.ok ? 'holds' : `${checked.seq}: ${checked.why}`, why)
  })
}

// Each press is refused before anything is signed. Those without a kind are renames, and " Trip "
// counts as the same name because blanks are trimmed before the comparison.
for (const [record, handle, press, why] of [
  [three, 'dan', { name: 'Mine' }, 'signed by someone not in it'],
  [three, 'bob', { name: 'Mine' }, 'only an admin changes who is in it'],
  [frozen, 'bob', { name: 'Mine' }, 'every admin is gone: only leaving'],
  [three, 'ada', { name: ' Trip ' }, 'the same name'],
  [three, 'ada', { name: ' ' }, 'no name'],
  [three, 'ada', add('bob'), 'they are in it already'],
  [three, 'ada', { kind: 'add', who: 'dan' }, 'an add needs their root'],
  [three, 'ada', { kind: 'remove', who: 'ada' }, 'taking yourself off is leaving'],
  [three, 'ada', { kind: 'remove', who: 'dan' }, 'they aren’t in it'],
  [three, 'ada', { kind: 'admin', who: 'ada' }, 'they are an admin already'],
  [three, 'ada', { kind: 'remove' }, 'about no one'],
] as const) {
  test(`${handle} can’t ${JSON.stringify(press)}: ${why}`, () => {
    const head = record.at(-1)
    assert.ok(head)
    assert.deepEqual(pressed(head, handle, press), { ok: false, why })
  })
}

test('a run of changes continues the record at its own place', () => {
  // The run may overlap what is held: changes 1 and 2 are here, and 2 and 3 arrive. With only 1
  // held, a run that starts at 3 leaves a gap and is refused.
  assert.deepEqual(verifyFrom(withBob, three.slice(1), keys), { ok: true })
  assert.deepEqual(verifyFrom([founding], three.slice(2), keys), {
    ok: false,
    why: 'it starts after a change not held',
  })
})

test('a name is one line that stays the same when it is read again', () => {
  assert.equal(groupNameOf('  Our\n long   trip '), 'Our long trip')
  assert.equal(groupNameOf(' \n'), undefined)
  // These are 65 characters, so the cut at 64 leaves 63 letters and a blank. Without the second
  // trim, reading the name again would give another one.
  const cut = groupNameOf(`${'a'.repeat(63)} b`)
  assert.equal(cut, 'a'.repeat(63))
})

/**
 * `renamed`, `withDan` and `withoutBob` each put a different fourth change on `three`, which makes
 * them forks of one group. `longer` and `renamedWithDan` go on to a fifth.
 */
const renamed = after(three, 'ada', { name: 'Sea' })
const longer = after(renamed, 'ada', { kind: 'admin', who: 'bob' })
const withDan = after(three, 'ada', add('dan'))
const renamedWithDan = after(withDan, 'ada', { name: 'Sea' })
const withoutBob = after(three, 'ada', { kind: 'remove', who: 'bob' })
/**
 * Same name and time, but another maker: the id is the hash of the first change, so this is
 * another group.
 */
const another = signChange(
  deviceOf('bob').secret,
  firstChange({ name: 'Trip', by: by('bob'), root: rootOf('bob'), at: 1 }),
)

// `mine` is a whole record, while `theirs` may be any run of one. With 3 changes held, a run of
// only the fifth asks for everything from 4. The same run asks from 4 when another fourth change
// is held, as the fifth doesn’t follow that one. Length doesn’t decide a fork: the removal at 4
// beats five changes held here, and the two that lose come back in `dropped`.
for (const [name, mine, theirs, merge] of [
  ['nothing', three, [], { kind: 'same' }],
  ['what is held', three, three.slice(1), { kind: 'same' }],
  ['less than is held', longer, renamed.slice(1), { kind: 'keep', from: 5 }],
  ['more', three, longer.slice(1), { kind: 'take', record: longer, from: 4, dropped: [] }],
  ['all of it', [], three, { kind: 'take', record: three, from: 1, dropped: [] }],
  ['changes from further on', three, longer.slice(4), { kind: 'need', from: 4 }],
  ['changes after another', withDan, longer.slice(4), { kind: 'need', from: 4 }],
  ['another group', three, [another], { kind: 'bad' }],
  ['changes with a gap', three, [founding, three[2]], { kind: 'bad' }],
  ['no changes at all', three, [{ seq: 1 }], { kind: 'bad' }],
  [
    'that somebody went',
    renamedWithDan,
    withoutBob,
    { kind: 'take', record: withoutBob, from: 4, dropped: renamedWithDan.slice(3) },
  ],
  ['what a removal here beats', withoutBob, withDan, { kind: 'keep', from: 4 }],
] as const) {
  test(`a record that is sent ${name}: ${merge.kind}`, () => {
    assert.deepEqual(mergeRecords(mine, theirs), merge)
  })
}

test('of two renames both sides keep the one with the lower hash', () => {
  const other = after(three, 'ada', { name: 'Lake' })
  const [sea, lake] = [renamed[3], other[3]]
  assert.ok(sea && lake)
  // The hashes depend on keys made for this run, so the winner is worked out here and not written
  // down.
  const winner = changeHash(sea) < changeHash(lake) ? renamed : other
  assert.equal(forkWins(sea, lake), winner === renamed)
  // A "keep" result carries no record, so the side’s own one is used in its place.
  const results = [mergeRecords(renamed, other), mergeRecords(other, renamed)].map(
    (merged, side) => (merged.kind === 'take' ? merged.record : [renamed, other][side]),
  )
  assert.deepEqual(results, [winner, winner])
})
