import { count, usd } from '#packages/contracts'
import { Label, List, Logo, go as lead, Row, routeOf, useKnown } from '#packages/ui'
import type { SpendingPage } from '../../engine/types.ts'

/** Whom the money went to, and what ran without any. */
export function ByProvider({ page }: { page: SpendingPage }) {
  const { providers, others, plans } = page
  const extensions = useKnown()?.extensions ?? []
  const open = (provider: string) => lead(`#/settings/accounts/${routeOf('add', provider)}`)
  return (
    <>
      {providers.length > 0 && (
        <section>
          <Label>Paid by use</Label>
          <List label="Paid by use">
            {providers.map(({ id, provider, name, logo, spent, removed }) => (
              <Row
                key={id}
                mark={<Logo id={logo} />}
                title={name}
                line={removed && 'Removed'}
                note={usd(spent)}
                onClick={() => open(provider)}
              />
            ))}
          </List>
        </section>
      )}
      {others.length > 0 && (
        <section>
          <Label>Without a price</Label>
          <List label="Without a price">
            {others.map(({ id, provider, name, logo, tier, ran }) => (
              <Row
                key={id}
                mark={<Logo id={logo} />}
                title={name}
                line={tier === 'free' ? 'Free' : 'On your plan'}
                note={ran > 0 ? count(ran, 'run') : 'Not used this month'}
                onClick={() => open(provider)}
              />
            ))}
          </List>
        </section>
      )}
      {plans.length > 0 && (
        <section>
          <Label>What your plans did</Label>
          <List label="What your plans did">
            {plans.map(({ app, logo, runs }) => (
              <Row
                key={`${app} ${logo}`}
                mark={<Logo id={logo} />}
                title={extensions.find(({ id }) => id === app)?.name ?? app}
                note={count(runs, 'run')}
              />
            ))}
          </List>
        </section>
      )}
    </>
  )
}
