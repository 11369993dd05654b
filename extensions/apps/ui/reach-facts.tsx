import { Fragment } from 'react'
import { count } from '#packages/contracts'

/** What an extension may reach: facts in words, places, and the functions that do more than read. */
export function ReachFacts(props: {
  facts: Record<string, string>
  places: string[]
  does: Record<string, string[]>
}) {
  const { facts, places, does } = props
  return (
    <dl className="k-facts apps-reach">
      {Object.entries(facts).map(([name, fact]) => (
        <Fragment key={name}>
          <dt>{name}</dt>
          <dd>{fact}</dd>
        </Fragment>
      ))}
      <dt>Places</dt>
      <dd>
        {places.length === 0 && 'None'}
        {places.map((place) => (
          <div key={place}>{place}</div>
        ))}
      </dd>
      {Object.entries(does).map(
        ([what, names]) =>
          names.length > 0 && (
            <Fragment key={what}>
              <dt>{what}</dt>
              <dd>
                <details>
                  <summary>{count(names.length, 'function')}</summary>
                  {names.map((name) => (
                    <code key={name}>{name}</code>
                  ))}
                </details>
              </dd>
            </Fragment>
          ),
      )}
    </dl>
  )
}
