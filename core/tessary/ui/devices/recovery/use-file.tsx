import { useState } from 'react'
import { Field } from '#packages/ui'
import { PathField } from '../path-field.tsx'

/** The fields for a recovery file and its phrase; `ready` once both are typed. */
export function useFile() {
  const [path, setPath] = useState('')
  const [phrase, setPhrase] = useState('')
  return {
    file: { path: path.trim(), phrase },
    ready: path.trim() !== '' && phrase !== '',
    fields: (
      <>
        <PathField label="Your recovery file" value={path} onChange={setPath} file />
        <Field label="Its phrase" value={phrase} secret onChange={setPhrase} />
      </>
    ),
  }
}
