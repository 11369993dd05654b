import { basename } from 'node:path'
import { present, roundUsd } from '#packages/contracts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { design } from '../store/design.ts'
import { refsOf } from '../store/rows.ts'
import { HELPER_NAME } from '../texts.ts'
import type { DesignProject } from '../types/project.ts'
import type { CommentRow, RefFrame, VersionRow } from '../types/rows.ts'
import type { CommentEntry, DrawingProgress, RefEntry, VersionEntry } from '../types/views.ts'

export function commentView(row: CommentRow, first: TargetId): CommentEntry {
  const { id, n, x, y, el, ex = 0.5, ey = 0.5, text, by, at: when, state } = row
  return present({
    id,
    n,
    x,
    y,
    ...(el !== undefined && { at: el, ex, ey }),
    text,
    by,
    when,
    state,
    answeredIn: row.answeredIn,
    line: row.line,
    target: row.target ?? first,
  })
}

export function versionView(row: VersionRow): VersionEntry {
  const { n, by, who, modelName: model, line, request, changes, screens, components } = row
  const { colours, at, usd, backTo } = row
  return present({
    n,
    by,
    who: by === 'claude-code' || by === 'codex' ? HELPER_NAME[by] : who,
    model,
    line,
    request,
    changes,
    screens,
    components,
    colours,
    at,
    backTo,
    usd: usd === undefined ? undefined : roundUsd(usd),
  })
}

/** How far a draw is likely to be. It never looks done before it is. */
export function drawingView({ drawing }: DesignProject): DrawingProgress | undefined {
  if (!drawing) return undefined
  const { what, scope, screens, steps, started, secs, by } = drawing
  const elapsed = (design().e.store.now() - started) / 1000
  return {
    what,
    scope,
    screens,
    steps,
    started,
    secs,
    progress: Math.min(0.95, 0.04 + (elapsed / Math.max(5, secs)) * 0.9),
    left: Math.max(2, Math.round(secs - elapsed)),
    by,
  }
}

export function refsView({ id }: Pick<DesignProject, 'id'>): RefEntry[] {
  return refsOf(id).map((row) => {
    const { name, from, w, h, figma, comments, page, pending, missing, sharp, rev } = row
    return present<RefEntry>({
      id: row.id,
      name,
      from,
      picture: `/design/refs/${id}/${row.id}.png${rev ? `?v=${rev}` : ''}`,
      w,
      h,
      figma: figma && { fileName: figma.fileName, link: figma.link },
      comments,
      page,
      group: groupOf(row),
      section: figma?.section,
      missing,
      ...(pending && { pending: true }),
      ...(sharp && { sharp: true }),
    })
  })
}

function groupOf({ figma, from }: RefFrame) {
  if (figma?.page) return { id: `${figma.file}/${figma.page.id}`, name: figma.page.name }
  if (from === 'figma') return { id: 'figma', name: 'From Figma' }
  return { id: 'pictures', name: 'Your pictures' }
}

/** Where a design’s folder is, as the window says it. */
export function folderWords({ dir }: Pick<DesignProject, 'dir'>): string {
  return `Your work › Design › ${basename(dir)}`
}
