import { useState } from 'react'
import { Field, PathField } from '#packages/ui'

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
          to="file"
          placeholder="/media/stick/The Tessary recovery file, @ada.json"
        />
        <Field label="Its phrase" value={phrase} secret onChange={setPhrase} />
      </>
    ),
  }
}
