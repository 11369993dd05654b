import { Label, List, Logo, MARKS, Mark, Row } from '#packages/ui'
import type { MenuGroup, MenuItem, OfferMenu } from '../../engine/types.ts'

/** What can be added, by where it comes from. Services that aren’t connected stand last. */
export function OfferGroups({ menu, onPick }: { menu: OfferMenu; onPick(kind: string): void }) {
  const { services, always, apps, later } = menu
  const findsPeople = services.some(({ offers }) => offers.some(({ same }) => same === 'person'))
  return (
    <>
      {findsPeople && (
        <List label="People">
          <Row
            title="Find a person"
            line="Where they write to you, in all your services at once"
            mark={<Mark mark={MARKS.accounts} />}
            onClick={() => onPick('people')}
          />
        </List>
      )}
      {[...always, ...services, ...apps, ...later].map((group) => (
        <OfferGroup key={group.id} group={group} onPick={onPick} />
      ))}
    </>
  )
}

function OfferGroup({ group, onPick }: { group: MenuGroup; onPick(kind: string): void }) {
  const { name, logo, who, connected, offers } = group
  return (
    <section aria-label={name}>
      <Label aside={connected ? who : 'not connected'}>
        <span className="spaces-from">
          <Logo id={logo} size={13} />
          {name}
        </span>
      </Label>
      <List label={name}>
        {offers.map((offer) => (
          <Row
            key={offer.kind}
            title={offer.label}
            line={offer.hint ?? offer.card}
            note={noteOf(offer)}
            onClick={offer.soon ? undefined : () => onPick(offer.kind)}
          />
        ))}
      </List>
    </section>
  )
}

function noteOf({ soon, here, of }: MenuItem) {
  if (soon) return 'not yet'
  return here > 0 ? `${here} in it` : of
}
