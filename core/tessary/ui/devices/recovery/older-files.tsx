import { Btn, Card, Failed, say, usePress } from '#packages/ui'
import { pressesOf, useTessary } from '../../views.ts'
import { useFile } from './use-file.tsx'

/** Whoever finds an earlier file can sign in with it and take computers off. */
export function OlderFiles({ count }: { count: number }) {
  const reading = useTessary()
  const press = pressesOf(reading)
  const { press: remove, busy, problem } = usePress()
  const { file, ready, fields, clear } = useFile('The earlier file')
  // Saving one ends all that came after that computer, and every file came after the first.
  const first = reading.view?.macs.find(({ signed }) => signed?.root)

  async function endFile() {
    await press(['recovery', 'remove'], { ...file, own: true })
    clear()
    say({ line: 'That file opens nothing any more.' })
  }
  return (
    <Card title={count === 1 ? 'An earlier file still works' : `${count} earlier files still work`}>
      <p className="tessary-quiet">
        Whoever has it, and its phrase, can sign in as you. Open it here once to end it.
        {first?.name && ` Is it lost? Save a new one on ${first.name}: that ends every other.`}
      </p>
      {fields}
      <div className="tessary-row">
        <Btn on={!busy && ready} onClick={() => remove(endFile)}>
          End this file
        </Btn>
      </div>
      <Failed problem={problem} />
    </Card>
  )
}
