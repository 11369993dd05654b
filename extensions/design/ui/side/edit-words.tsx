import { useState } from 'react'
import { Field, Press } from '#packages/ui'

/** A page tells no more of a part’s words than this. */
const MOST_TOLD = 60

/** The words of a part. Long ones are told cut off, so they are written anew. */
export function EditWords(props: { words: string; onWords(words: string): Promise<unknown> }) {
  const isCut = props.words.length >= MOST_TOLD
  const first = isCut ? '' : props.words
  const [words, setWords] = useState(first)
  return (
    <>
      <Field
        label="Words"
        value={words}
        onChange={setWords}
        placeholder={isCut ? `${props.words}…` : undefined}
        line={isCut ? 'Write all of them anew.' : undefined}
        long
      />
      {words !== first && words.trim() !== '' && (
        <Press kind="sm" label="Change the words" onPress={() => props.onWords(words)} />
      )}
    </>
  )
}
