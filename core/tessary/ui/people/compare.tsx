import { KeyPicture } from '#packages/parts/src/key-picture/index.ts'
import { Btn, Failed, usePress } from '#packages/ui'

type Pressed = 'same' | 'differ'

interface Compared {
  mine?: Pressed
  theirs?: Pressed
  /** The key that they hold for this person. */
  key?: string
}

/**
 * Two people look at the same pictures, side by side or on a call: one of this person’s key and one
 * of the other’s. A stranger in between would have other keys.
 */
export function CompareKeys(props: {
  name: string
  /** Their key as it is held here. */
  root: string
  /** This person’s own. */
  ownRoot: string
  compare?: Compared
  onPress(pressed?: Pressed): Promise<unknown>
}) {
  const { name, root, ownRoot, compare = {}, onPress } = props
  const { mine, theirs, key = ownRoot } = compare
  const { press, busy, problem } = usePress()
  return (
    <div className="tessary-compare">
      <div className="tessary-keys">
        <div>
          <h3>{name}’s key</h3>
          <KeyPicture of={root} label={`${name}’s key`} />
        </div>
        <div>
          <h3>Your key</h3>
          <KeyPicture of={ownRoot} label="Your key" />
        </div>
      </div>
      {key !== ownRoot && (
        <p className="tessary-doubt" role="alert">
          {name} holds another key for you than yours. Somebody may stand between you.
        </p>
      )}
      <p className="tessary-quiet">{compareLine(name, mine, theirs)}</p>
      <div className="tessary-row">
        <Btn
          kind={mine === 'same' || key !== ownRoot ? 'sm' : 'go sm'}
          on={!busy}
          onClick={() => press(() => onPress('same'))}
        >
          They are the same
        </Btn>
        <Btn kind="sm" on={!busy} onClick={() => press(() => onPress('differ'))}>
          They differ
        </Btn>
        {mine && !theirs && (
          <Btn kind="quiet sm" on={!busy} onClick={() => press(() => onPress())}>
            Ask {name} to look
          </Btn>
        )}
      </div>
      <Failed problem={problem} />
    </div>
  )
}

function compareLine(name: string, mine?: Pressed, theirs?: Pressed): string {
  if (mine === 'same' && theirs === 'same') return 'You both saw the same pictures.'
  if (mine === 'differ' || theirs === 'differ') {
    const who = mine === theirs ? 'You both' : mine === 'differ' ? 'You' : name
    return `${who} saw other pictures: don’t trust what comes from here until you know why.`
  }
  if (mine === 'same') return `You saw the same. ${name} hasn’t answered yet.`
  if (theirs === 'same') return `${name} saw the same. Do you?`
  return `Call ${name} or sit together: do you both see these two pictures?`
}
