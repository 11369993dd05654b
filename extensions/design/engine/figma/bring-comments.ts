import { type FigmaComment, problemOf, TessaryError } from '#packages/contracts'
import { design } from '../store/design.ts'
import type { RefComment } from '../types/rows.ts'
import type { FigmaRef } from './import-state.ts'
import type { ImportWork } from './import-work.ts'

const SLOW_DOWN = 429

/** Pins the file’s open comments on their frames. An import does without them, unless Figma is tired. */
export async function bringComments(work: ImportWork) {
  const { link } = work.change({ step: 'comments' }).figma
  let comments: FigmaComment[]
  try {
    comments = await work.ask('figma.comments', { link, nodes: false })
  } catch (error) {
    if (error instanceof TessaryError && error.status === SLOW_DOWN) throw error
    const { line } = problemOf(error)
    work.say(`Comments not read: ${line}`, 'failed')
    work.change({ commentsWhy: line })
    return
  }
  const open = comments.filter(({ resolved }) => !resolved)
  const placed = placeOn(work.rows(), open)
  if (placed < open.length) {
    work.say(`${open.length - placed} of the file’s comments aren’t on a frame brought in`)
  }
  work.change({ comments: placed })
}

/** Answers how many found their frame. */
function placeOn(rows: FigmaRef[], comments: FigmaComment[]): number {
  const onFrames = new Map<string, RefComment[]>(rows.map(({ id }) => [id, []]))
  let placed = 0
  for (const comment of comments) {
    const row =
      rows.find(({ figma }) => figma.node === comment.node) ??
      rows.find((frame) => isOnFrame(frame, comment))
    if (!row) continue
    const { id, text, by, at } = comment
    onFrames.get(row.id)?.push({ id, text, by, at, ...pointOn(row, comment) })
    placed++
  }
  const { refs } = design()
  refs.batch(() => {
    for (const row of rows) refs.put({ ...row, comments: onFrames.get(row.id) ?? [] })
  })
  return placed
}

function isOnFrame({ figma: { box }, w, h }: FigmaRef, { x, y }: FigmaComment) {
  if (!box || x === undefined || y === undefined) return false
  return x >= box.x && x <= box.x + w && y >= box.y && y <= box.y + h
}

/** From the frame’s corner; nothing when it isn’t known. */
function pointOn({ figma: { box, node } }: FigmaRef, comment: FigmaComment) {
  const { x, y, dx, dy } = comment
  if (dx !== undefined && dy !== undefined && comment.node === node) return whole(dx, dy)
  if (box && x !== undefined && y !== undefined) return whole(x - box.x, y - box.y)
  return {}
}

const whole = (x: number, y: number) => ({ x: Math.round(x), y: Math.round(y) })
