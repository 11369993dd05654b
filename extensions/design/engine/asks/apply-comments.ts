import { z } from 'zod'
import { badInput, byInput, type FunctionContext, present } from '#packages/contracts'
import { TARGET } from '#packages/parts/src/design/devices.ts'
import { readDesign } from '../folder/design-file.ts'
import { targetOr } from '../folder/targets.ts'
import type { DrawCard } from '../life/draw-order.ts'
import { mayDraw, startDraw } from '../life/draws.ts'
import { dirOf } from '../store/folders.ts'
import { targetOf } from '../store/references.ts'
import { commentsOf } from '../store/rows.ts'
import { screenOpen } from '../store/things.ts'
import type { DrawAsk } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'
import type { CommentRow, ScreenRow } from '../types/rows.ts'
import { workFor } from '../who/worker-for.ts'
import { modelInput, whoInput } from './inputs.ts'

export const COMMENTS_INPUT = z.object({
  screen: z.string().min(1),
  by: byInput,
  model: modelInput,
  who: whoInput,
})

/** Has everything drawn that the open comments on a screen ask for. The draw settles them. */
export async function applyComments(
  input: z.output<typeof COMMENTS_INPUT>,
  ctx: FunctionContext,
): Promise<DrawCard> {
  const { screen } = targetOf(input.screen)
  if (!screen) throw badInput('Comments are on a screen.')
  if (openComments(screen).length === 0) return nothingOpen(screen)
  mayDraw(screen.project)
  const { w: _, ...who } = await workFor(input, ctx)

  const comments = openComments(screen)
  if (comments.length === 0) return nothingOpen(screen)
  const project = mayDraw(screen.project)
  const ask = askFor(project, screen, comments)
  return startDraw({ op: 'request', project: project.id, ask, ...who }, ctx)
}

function openComments({ id }: ScreenRow) {
  return commentsOf(id).filter(({ state }) => state === 'open')
}

function nothingOpen(screen: ScreenRow): DrawCard {
  return { summary: `No open comments on ${screen.name}`, made: [], open: screenOpen(screen) }
}

function askFor(project: DesignProject, screen: ScreenRow, comments: CommentRow[]): DrawAsk {
  const designFile = readDesign(dirOf(project))
  const [on, ...others] = new Set(comments.map(({ target }) => targetOr(designFile, target)))
  const near = (comment: CommentRow) => {
    const device = others.length > 0 && TARGET[targetOr(designFile, comment.target)].name
    // "Home.tsx:12:5" of "screens/Home.tsx:12:5".
    return [device, comment.el?.split('/').at(-1)].filter(Boolean).join(', ') || undefined
  }
  const which = comments.length === 1 ? 'the comment' : `the ${comments.length} comments`
  return present<DrawAsk>({
    scope: { kind: 'screen', target: screen.screen },
    request: `Make the changes in ${which} on ${screen.name}.`,
    comments: comments.map((comment) =>
      present({ n: comment.n, text: comment.text, near: near(comment) }),
    ),
    on: designFile.targets.length > 1 && others.length === 0 ? on : undefined,
  })
}
