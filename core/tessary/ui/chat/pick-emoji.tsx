import { useState } from 'react'
import { Field } from '#packages/ui'

const EMOJIS = '👍 ❤️ 😂 😊 😍 🎉 🙏 👏 🔥 👀 🤔 😮 😢 👎 ✅ 🌱'.split(' ')

/** One of those that people use most, or any that one types. */
export function PickEmoji({ onPick }: { onPick(emoji: string): void }) {
  const [typed, setTyped] = useState('')
  return (
    <div className="tessary-emojis">
      <div>
        {EMOJIS.map((emoji) => (
          <button key={emoji} type="button" onClick={() => onPick(emoji)}>
            {emoji}
          </button>
        ))}
      </div>
      <Field
        value={typed}
        placeholder="Another emoji"
        onChange={setTyped}
        onEnter={() => typed.trim() && onPick(typed.trim())}
      />
    </div>
  )
}
