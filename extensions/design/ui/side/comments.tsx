import { TARGET } from '#packages/parts/src/design/devices.ts'
import { Label, MARKS, Mark, Menu, Press, say, when } from '#packages/ui'
import type { CommentEntry, DesignDetail, ScreenView } from '../../engine/types/views.ts'
import { useShared } from '../shared.ts'
import { useWho } from '../use-who.ts'
import type { OpenDesign } from '../views.ts'

const STATES = { open: undefined, sent: 'being drawn', answered: 'answered', resolved: 'resolved' }

/** The comments on a screen; the open ones can be drawn together. */
export function Comments(props: { design: DesignDetail; screen: ScreenView; open: OpenDesign }) {
  const { design, screen, open } = props
  const [lit, setLit] = useShared<string>(`${design.id} comment`)
  const [, setCommenting] = useShared<boolean>(`${design.id} commenting`)
  const { comments, id } = screen
  const { who, words } = useWho(design)
  const waiting = comments.filter(({ state }) => state === 'open')
  return (
    <section>
      <Label aside={comments.length || undefined}>Comments</Label>
      {comments.length > 0 && (
        <ol className="design-comments">
          {comments.map((comment) => (
            <Comment
              key={comment.id}
              comment={comment}
              isLit={comment.id === lit}
              isOther={comment.target !== design.on}
              onClick={() => setLit(comment.id === lit ? undefined : comment.id)}
              change={(body) => open.post(['screens', id, 'comments', comment.id], body)}
            />
          ))}
        </ol>
      )}
      <div className="design-presses">
        {waiting.length > 0 && (
          <Press
            kind="sm"
            label={waiting.length === 1 ? 'Draw it' : `Draw all ${waiting.length}`}
            on={!design.drawing}
            onPress={() => open.post(['screens', id, 'apply'], { who })}
          />
        )}
        <button type="button" className="k-btn quiet sm" onClick={() => setCommenting(true)}>
          Add a comment
        </button>
      </div>
      {waiting.length > 0 && words && <p className="design-quiet">Who draws: {words}</p>}
    </section>
  )
}

function Comment(props: {
  comment: CommentEntry
  isLit: boolean
  isOther: boolean
  onClick(): void
  change(body: object): Promise<unknown>
}) {
  const { comment, isLit, isOther, onClick, change } = props
  const { n, text, by, when: at, state, answeredIn, line, target } = comment
  const isOpen = state === 'open' || state === 'sent'
  const facts = [by, when(at), STATES[state], isOther && `on ${TARGET[target].name}`]
  const act = (body: object) => () =>
    void change(body).catch((error: Error) => say({ line: error.message }))
  return (
    <li className={isLit ? 'on' : undefined}>
      <button type="button" aria-pressed={isLit} onClick={onClick}>
        <b>{n}</b>
        <span>
          {text}
          <small>{facts.filter(Boolean).join(' · ')}</small>
          {answeredIn !== undefined && (
            <small>
              Version {answeredIn}
              {line && `: ${line}`}
            </small>
          )}
        </span>
      </button>
      <Menu
        label={`More of comment ${n}`}
        items={[
          {
            label: isOpen ? 'Resolve' : 'Open it again',
            mark: MARKS.CHECK,
            onClick: act({ state: isOpen ? 'resolved' : 'open' }),
          },
          { label: 'Remove', mark: MARKS.TRASH, bad: true, onClick: act({ remove: true }) },
        ]}
      >
        <Mark mark={MARKS.MORE} />
      </Menu>
    </li>
  )
}
