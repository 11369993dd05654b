import { inWords } from '#packages/contracts'
import { Logo, Row, useKnown } from '#packages/ui'
import type { LibraryCard } from '../../engine/types.ts'
import { jobPrice } from '../words.ts'

/** A model as lists have it: what it is for, where it runs, who used it, and what a job costs. */
export function ModelRow(props: { card: LibraryCard; mostUsed?: boolean; onPick(): void }) {
  const { card, mostUsed, onPick } = props
  const { name, line, logo, badges, gone, apps } = card
  const { amount, job } = jobPrice(card)
  const users = useNames(apps)
  const could = gone && inWords(gone.could.map((one) => one.name))
  return (
    <Row
      title={name}
      line={line}
      mark={<Logo id={logo} size={20} />}
      onClick={onPick}
      note={
        <span className="models-facts">
          <span className="models-where">
            <span>
              {badges.map((badge) => (
                <Logo key={badge.id} id={badge.logo} size={14} />
              ))}
              <span>{could ? `${could} could` : inWords(badges.map((badge) => badge.name))}</span>
            </span>
            {users && <small>{`${mostUsed ? 'Used most, by' : 'Used by'} ${users}`}</small>}
          </span>
          <span className="models-price">
            {amount}
            {job && <small>{job}</small>}
          </span>
        </span>
      }
    />
  )
}

/** What workspaces are called. */
export function useNames(ids: readonly string[]): string {
  const extensions = useKnown()?.extensions ?? []
  return inWords(ids.map((id) => extensions.find((one) => one.id === id)?.name ?? id))
}
