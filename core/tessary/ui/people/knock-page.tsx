import { Words } from '#packages/parts/src/message/index.ts'
import { Failed, Press } from '#packages/ui'
import { momentWords } from '../moment-words.ts'
import { Page } from '../page.tsx'
import { HOME, placeOfTab } from '../places.ts'
import { type Knock, pressesOf, useTessary } from '../views.ts'
import { CompareKeys } from './compare.tsx'
import { nameOf } from './talks.ts'

/**
 * Somebody who came by a profile’s link: two become friends once both saw the same keys. Two who
 * knocked at each other have a knock either way.
 */
export function KnockPage(props: {
  knocks: readonly [Knock, ...Knock[]]
  go(route: string): void
}) {
  const { knocks, go } = props
  const reading = useTessary()
  const press = pressesOf(reading)
  const knock = knocks.find((one) => !one.gone) ?? knocks[0]
  const { handle, root, compare, gone } = knock
  const name = nameOf({ handle, name: knocks.find((one) => one.name)?.name })
  const like = knocks.find((one) => one.like)?.like
  const ownRoot = reading.view?.chain?.root
  const isUnheard = knocks.every(({ dir, heard }) => dir === 'out' && !heard)

  async function compareKeys(pressed?: string) {
    const { friends } = await press(['knocks', handle, 'compare'], { pressed })
    if (friends.some((friend) => friend.handle === handle)) go(placeOfTab(`friend:${handle}`))
  }
  async function drop(way: 'not-now' | 'take-back') {
    const { knocks: others } = await press(['knocks', handle, way])
    if (!others.some((other) => other.handle === handle)) go(HOME)
  }

  return (
    <Page>
      {knocks.map(({ dir, line, at }) => (
        <div key={dir} className="tessary-letter">
          <small>
            {dir === 'in' ? `${name} knocked` : `You knocked at ${name}`}, {momentWords(at)}
          </small>
          <Words text={line} />
        </div>
      ))}
      {like && <LooksLike handle={handle} like={like} />}
      {gone ? (
        <Failed
          problem={{ line: 'This link knocks no more.', fix: `Ask ${name} for a new one.` }}
        />
      ) : (
        ownRoot && (
          <CompareKeys
            name={name}
            root={root}
            ownRoot={ownRoot}
            compare={{ ...compare, key: knock.key }}
            onPress={compareKeys}
          />
        )
      )}
      {isUnheard && !gone && (
        <p className="tessary-quiet">Their computer hasn’t answered yet: it may be off.</p>
      )}
      <div className="tessary-row">
        {knocks.some(({ dir }) => dir === 'in') && (
          <Press kind="quiet" label="Not now" onPress={() => drop('not-now')} />
        )}
        {knocks.some(({ dir }) => dir === 'out') && (
          <Press kind="quiet" label="Take your knock back" onPress={() => drop('take-back')} />
        )}
      </div>
    </Page>
  )
}

/** A handle that one could take for a friend’s. */
export function LooksLike({ handle, like }: { handle: string; like: string }) {
  return (
    <p className="tessary-doubt">
      Look twice: @{handle} isn’t your friend @{like}.
    </p>
  )
}
