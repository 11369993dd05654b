import { inWords } from '#packages/contracts'
import { Logo, Row, useKnown } from '#packages/ui'
import type { LibraryCard } from '../../engine/types.ts'
import { jobPrice } from '../words.ts'

/** A model as lists have it: what it is for, where it runs, who used it, and what a job costs. */
export function ModelRow(props: { card: LibraryCard; mostUsed?: boolean; onPick(): void }) {
  const { card, mostUsed, onPick } = props
  const { name, line, logo, badges, apps } = card
  const { amount, job } = jobPrice(card)
  const users = useNames(apps)
  const where = whereWords(card)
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
              <span title={where}>{where}</span>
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

/** Who runs it, else who could or what it lacks. */
function whereWords({ badges, gone, threed }: LibraryCard) {
  if (gone && gone.could.length === 0) return 'Nothing runs it now'
  if (gone) return `${inWords(gone.could.map(({ name }) => name))} could`
  if (badges.length === 0 && threed?.mac) return `Needs ${threed.mac.needs}`
  return inWords(badges.map(({ name }) => name))
}

/** What workspaces and connectors are called; one that isn’t here has no name. */
export function useNames(ids: readonly string[]): string {
  const { extensions = [], connectors = [] } = useKnown() ?? {}
  const apps = [...extensions, ...connectors]
  return inWords(ids.flatMap((id) => apps.find((one) => one.id === id)?.name ?? []))
}
