import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { perEngine } from '#packages/engine'
import { relinkModels } from '../assets/live-models.ts'
import { isOnTrial } from '../edits/trials.ts'
import { isGenerated } from '../folder/sources.ts'
import { changedFrom, commit, listedCommit } from '../git/commit.ts'
import { hasGit, head, isRepo } from '../git/git.ts'
import { filesOf, historyMark } from '../git/history.ts'
import { resetToLast } from '../git/restore.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { isReact, lastVersions } from '../store/rows.ts'
import { HELPER_NAME } from '../texts.ts'
import type { DesignProject } from '../types/project.ts'
import type { VersionBy, VersionRow } from '../types/rows.ts'
import { AUTHOR, unlisted } from './commits.ts'
import { nextNumber, record } from './record.ts'

/** A change of a design’s files, for its next version. */
export interface NewVersion
  extends Pick<
    VersionRow,
    'line' | 'request' | 'said' | 'model' | 'modelName' | 'usd' | 'backTo' | 'edit'
  > {
  /** Paths that the change touched, from the design’s folder. */
  files: string[]
  by: VersionBy
  /** Lines of change; its `line` alone when absent. */
  changes?: string[]
  /** Commits what is staged already, as after going back. */
  staged?: boolean
}

/** Design’s own files, which every version takes along. */
const OWN = [
  'design.json',
  'src/main.tsx',
  'src/icons.tsx',
  'src/fonts.css',
  'src/base.css',
  'src/target.css',
  'fonts',
  'assets',
]
const MOST_SAID = 2000
const MOST_OF_SUBJECT = 90

const WHO: Readonly<Record<VersionBy, string>> = {
  you: 'you',
  code: 'Code',
  builtin: 'Design',
  ...HELPER_NAME,
}

/** Commits a change and records it as the next version; undefined when git found no change. */
export function addVersion(project: DesignProject, change: NewVersion): VersionRow | undefined {
  takeInCommits(project)
  const { files, staged, ...version } = change
  const dir = dirOf(project)
  const list = (sha: string) => {
    const row = record(project, {
      ...version,
      sha,
      who: version.modelName ?? WHO[version.by],
      said: version.said?.slice(0, MOST_SAID),
      changes: version.changes ?? [version.line],
      files: staged && sha ? filesOf(dir, sha) : files,
    })
    const mark = historyMark(dir)
    // Else somebody has committed since.
    if (mark && head(dir) === sha) seenHistory().set(project.id, mark)
    return row
  }
  if (!hasVersions(project)) return list('')
  return listedCommit(dir, () => commitVersion(project, change), list)
}

function commitVersion(project: DesignProject, { files, by, line, staged }: NewVersion) {
  const dir = dirOf(project)
  const paths = staged ? [] : files.filter((path) => !/^(?:fonts|assets)\//.test(path))
  const own = OWN.filter((path) => existsSync(join(dir, path)))
  const subject = `v${nextNumber(project.id)} · ${line}`
  return commit(dir, subject, { name: AUTHOR[by] }, [...new Set([...paths, ...own])])
}

/** Whether the design’s versions are kept, so that it can go back to them. */
export function hasVersions(project: DesignProject): boolean {
  return hasGit() && isRepo(dirOf(project))
}

/**
 * Makes what others changed in the folder and nobody committed a version. Every writer of ours asks
 * for it before it replaces what they may have written: no version has that to go back to.
 */
export function keepUncommitted(project: DesignProject): void {
  takeInCommits(project)
  if (!hasVersions(project)) return
  const dir = dirOf(project)
  const files = changedFrom(dir).filter((path) => !isGenerated(path) && !isOnTrial(join(dir, path)))
  if (files.length > 0) addVersion(project, { files, by: 'code', line: 'Changed outside Design' })
}

/**
 * Has work replace the design’s files by others. What nobody committed yet stays as a version, and
 * work that fails leaves the files as they were.
 */
export function replaceFiles<Result>(project: DesignProject, work: () => Result): Result {
  const dir = dirOf(project)
  keepUncommitted(project)
  try {
    return work()
  } catch (error) {
    try {
      resetToLast(dir)
      relinkModels(dir)
    } catch (why) {
      design().e.log(`design: ${project.name}: its files are only in its last version`, why)
    }
    throw error
  }
}

/** Whether a version was made since then, also one whose row the engine’s end prevented. */
export function hasVersionSince(project: DesignProject, since: number): boolean {
  const [last] = lastVersions(project.id, 1)
  if (last && last.at > since) return true
  // Git counts in whole seconds.
  return hasVersions(project) && unlisted(project).some(({ cut, at }) => cut && at > since - 1000)
}

/** By design: its history as it was last looked at. */
const seenHistory = perEngine(() => new Map<string, string>())

/**
 * Records what others committed in the folder, and of an SVG design only versions that were cut
 * off. What a drawer commits belongs to its draw.
 */
export function takeInCommits(project: DesignProject): void {
  const isDrawn = project.drawing ?? design().projects.get(project.id)?.drawing
  if ((isDrawn && isReact(project)) || !hasVersions(project)) return
  const dir = dirOf(project)
  const mark = historyMark(dir)
  if (mark && seenHistory().get(project.id) === mark) return

  for (const { sha, subject, author, at, cut } of unlisted(project)) {
    if (!cut && !isReact(project)) continue
    const line = cut?.line ?? subject.slice(0, MOST_OF_SUBJECT)
    const by = cut?.by ?? 'code'
    const who = cut || author !== AUTHOR.you ? WHO[by] : WHO.you
    record(project, {
      sha,
      by,
      who,
      line,
      changes: [cut?.line ?? subject],
      files: filesOf(dir, sha),
      at,
    })
  }
  if (mark) seenHistory().set(project.id, mark)
}
