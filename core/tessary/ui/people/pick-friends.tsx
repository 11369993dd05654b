import { Face } from '#packages/parts/src/message/index.ts'
import type { Friend } from '../views.ts'
import { nameOf } from './talks.ts'

/** Some of the person’s friends, by handle. */
export function PickFriends(props: {
  label: string
  friends: readonly Friend[]
  picked: readonly string[]
  onPick(handles: string[]): void
}) {
  const { label, friends, picked, onPick } = props
  return (
    <fieldset className="tessary-pick">
      <legend>{label}</legend>
      {friends.map((friend) => {
        const { handle, name, pic } = friend
        const isPicked = picked.includes(handle)
        return (
          <label key={handle}>
            <input
              type="checkbox"
              checked={isPicked}
              onChange={() =>
                onPick(isPicked ? picked.filter((one) => one !== handle) : [...picked, handle])
              }
            />
            <Face name={nameOf(friend)} pic={pic} size={20} />
            <span>{nameOf(friend)}</span>
            {name && <small>@{handle}</small>}
          </label>
        )
      })}
    </fieldset>
  )
}
