import { useState } from 'react'
import { Field, Label, Press } from '#packages/ui'
import type { TokenEntry } from '../../engine/types/system-view.ts'
import type { OpenDesign } from '../views.ts'
import { usedWords } from './used-words.ts'

/** Lengths that the screens share. */
export function Tokens(props: { title: string; tokens: TokenEntry[]; open: OpenDesign }) {
  const { title, tokens, open } = props
  if (tokens.length === 0) return
  return (
    <section>
      <Label>{title}</Label>
      <ul className="design-rows">
        {tokens.map((token) => (
          <Token key={`${token.name} ${token.value}`} token={token} open={open} />
        ))}
      </ul>
    </section>
  )
}

function Token({ token, open }: { token: TokenEntry; open: OpenDesign }) {
  const { name, label, value, dark, uses } = token
  const [typed, setTyped] = useState(value)
  const isNew = typed.trim() !== '' && typed !== value
  return (
    <li>
      <span title={name}>
        {label}
        <small>
          {[usedWords(uses), dark && `${dark} in the dark`].filter(Boolean).join(' · ')}
        </small>
      </span>
      {isNew && (
        <Press
          kind="sm"
          label="Change"
          onPress={() => open.post('tokens', { name, value: typed })}
        />
      )}
      <Field placeholder={label} value={typed} onChange={setTyped} />
    </li>
  )
}
