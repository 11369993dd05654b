import { useState } from 'react'
import { Field } from '#packages/ui'
import { PathField } from '../path-field.tsx'

/** The fields for a recovery file and its phrase; `ready` once both are typed. */
export function useFile(label = 'Your recovery file') {
  const [path, setPath] = useState('')
  const [phrase, setPhrase] = useState('')
  return {
    file: { path: path.trim(), phrase },
    clear() {
      setPath('')
      setPhrase('')
    },
    ready: path.trim() !== '' && phrase !== '',
    fields: (
      <>
        <PathField
          label={label}
          value={path}
          onChange={setPath}
          file="The Tessary recovery file, @ada.json"
        />
        <Field label="Its phrase" value={phrase} secret onChange={setPhrase} />
      </>
    ),
  }
}
