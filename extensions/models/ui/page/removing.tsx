import { Press } from '#packages/ui'
import { takeOutModel } from '../press-models.ts'

/** Takes the model out of the library, and says before what that changes. */
export function Removing(props: { id: string; words: string; onRemoved(): void }) {
  const { id, words, onRemoved } = props

  async function remove() {
    const here = location.hash
    await takeOutModel(id)
    // The person may have gone on meanwhile.
    if (location.hash === here) onRemoved()
  }
  return (
    <footer className="models-removing">
      <p>{words}</p>
      <Press label="Remove from library" kind="sm" onPress={remove} />
    </footer>
  )
}
