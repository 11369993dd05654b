import { isGroupId, isRecord, missing } from '#packages/contracts'
import type { GroupChange } from '#packages/contracts/tessary-crypto.ts'
import { log } from '../device/told.ts'
import { ownFile, removeFile } from '../own-file.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { GroupFile } from '../types/groups.ts'

/*
 * The groups that this home holds, each in a file of its own. Whoever reads one and writes it later
 * does so within `serially`: nobody else may change it in between.
 */

const FOLDER = 'groups'

/** The ids of the files, read from the folder once, and of those that the log told can’t be read. */
const groupIndex = perState((n) => ({
  ids: new Set(n.h.files.own().list(FOLDER).flatMap(idOfFile)),
  unreadable: new Set<string>(),
}))

/** All groups, the oldest first. One that can’t be read now is left out. */
export function groupsOf(n: FeatureState): GroupFile[] {
  const groups = [...groupIndex(n).ids].flatMap((id) => readOrNone(n, id) ?? [])
  return groups.sort((a, b) => a.since - b.since || (a.id < b.id ? -1 : 1))
}

/** Throws when its file can’t be read now. */
export function heldGroup(n: FeatureState, id: string): GroupFile | undefined {
  return groupIndex(n).ids.has(id) ? groupFile(n, id).read() : undefined
}

/** The group of that id; refused when there is none. */
export function groupOf(n: FeatureState, id: string): GroupFile {
  const group = heldGroup(n, id)
  if (!group) throw missing('There is no such group.')
  return group
}

/** Its newest change. Only a backup can bring a group without any. */
export function headOfGroup(group: GroupFile): GroupChange | undefined {
  return group.changes.at(-1)
}

export function writeGroup(n: FeatureState, group: GroupFile) {
  groupFile(n, group.id).write(group)
  groupIndex(n).ids.add(group.id)
}

export function removeGroup(n: FeatureState, id: string) {
  removeFile(n, groupFileKey(id))
  groupIndex(n).ids.delete(id)
}

/** Forgets all groups, and the copies of damaged ones. */
export function removeGroups(n: FeatureState) {
  for (const id of [...groupIndex(n).ids]) removeGroup(n, id)
  n.h.files.own().remove(FOLDER)
}

/** Whether a value is a group’s file, as this home keeps it and backups hold it. */
export function isGroupFile(value: unknown): value is GroupFile {
  return (
    isRecord(value) &&
    isGroupId(value.id) &&
    Number.isFinite(value.since) &&
    Array.isArray(value.changes) &&
    value.changes.every((change) => isRecord(change) && Array.isArray(change.members))
  )
}

function readOrNone(n: FeatureState, id: string): GroupFile | undefined {
  const { unreadable } = groupIndex(n)
  try {
    const group = groupFile(n, id).read()
    unreadable.delete(id)
    return group
  } catch (error) {
    if (!unreadable.has(id)) log(n, 'a group can’t be read now, and is left out', error)
    unreadable.add(id)
    return undefined
  }
}

function groupFile(n: FeatureState, id: string) {
  return ownFile<GroupFile>(n, groupFileKey(id), (json) =>
    isGroupFile(json) && json.id === id ? json : undefined,
  )
}

function groupFileKey(id: string) {
  return `${FOLDER}/${id}.json`
}

function idOfFile({ name }: { name: string }): string[] {
  const id = name.replace(/\.json$/, '')
  return isGroupId(id) && id !== name ? [id] : []
}
