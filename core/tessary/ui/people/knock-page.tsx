import { Words } from '#packages/parts/src/message/index.ts'
import { Failed, Press } from '#packages/ui'
import { HOME, placeOfTab } from '../places.ts'
import { momentWords } from '../times.ts'
import { type Knock, pressesOf, useTessary } from '../views.ts'
import { CompareKeys } from './compare.tsx'
import { nameOf } from './talks.ts'

/** Somebody who came by a profile’s link: two become friends once both saw the same keys. */
export function KnockPage({ knock, go }: { knock: Knock; go(route: string): void }) {
  const reading = useTessary()
  const press = pressesOf(reading)
  const { handle, dir, root, line, at, like, compare, gone, heard } = knock
  const name = nameOf(knock)
  const ownRoot = reading.view?.chain?.root
  const isIn = dir === 'in'

  async function compareKeys(pressed?: string) {
    const { friends } = await press(['knocks', handle, 'compare'], { pressed })
    if (friends.some((friend) => friend.handle === handle)) go(placeOfTab(`friend:${handle}`))
  }
  async function drop() {
    await press(['knocks', handle, isIn ? 'not-now' : 'take-back'])
    go(HOME)
  }

  return (
    <div className="tessary-page">
      <div className="tessary-letter">
        <small>
          {isIn ? `${name} knocked` : `You knocked at ${name}`}, {momentWords(at)}
        </small>
        <Words text={line} />
      </div>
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
      {!isIn && !heard && !gone && (
        <p className="tessary-quiet">Their computer hasn’t answered yet: it may be off.</p>
      )}
      <div className="tessary-row">
        <Press kind="quiet" label={isIn ? 'Not now' : 'Take it back'} onPress={drop} />
      </div>
    </div>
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
