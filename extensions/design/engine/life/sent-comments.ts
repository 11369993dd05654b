import { isRecord, present } from '#packages/contracts'
import { design, tellChanged } from '../store/design.ts'
import { commentsOf, screenKey } from '../store/rows.ts'
import type { DrawOrder } from '../types/drawing.ts'
import type { CommentRow } from '../types/rows.ts'

/*
 * Comments go along with a draw from its start to its end, whoever waits for it: then a version has
 * answered them, or they are open again.
 */

type Commented = Pick<DrawOrder, 'project' | 'ask'>

export function sendComments(order: Commented) {
  changeSent(order, 'open', (comment) => ({ ...comment, state: 'sent' }))
}

/** `data` is what the draw’s card carries; none when it failed. */
export function settleComments(order: Commented, data?: unknown) {
  const { version, line } = isRecord(data) ? data : {}
  changeSent(order, 'sent', (comment) => {
    if (typeof version !== 'number') return { ...comment, state: 'open' }
    const answer = typeof line === 'string' ? line : undefined
    return present({ ...comment, state: 'answered', answeredIn: version, line: answer })
  })
}

/** For the start: a draw that ended with the engine left its comments sent. */
export function reopenComments() {
  const { comments, projects } = design()
  for (const comment of comments.all('state = ?', ['sent'])) {
    if (!projects.get(comment.project)?.drawing) comments.put({ ...comment, state: 'open' })
  }
}

function changeSent(
  { project, ask }: Commented,
  from: CommentRow['state'],
  to: (comment: CommentRow) => CommentRow,
) {
  const { comments = [], scope } = ask
  if (comments.length === 0 || !scope.target) return
  const numbers = new Set(comments.map(({ n }) => n))
  const table = design().comments
  table.batch(() => {
    for (const comment of commentsOf(screenKey(project, scope.target ?? ''))) {
      if (comment.state === from && numbers.has(comment.n)) table.put(to(comment))
    }
  })
  tellChanged(project)
}
