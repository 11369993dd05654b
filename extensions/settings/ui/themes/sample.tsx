import type { CodePart, Theme } from '#packages/contracts'
import { familiesOf } from '#packages/ui'
import { inColours } from './theme-look.tsx'

const CODE: [text: string, part?: CodePart][] = [
  ['// what is due today\n', 'comment'],
  ['const', 'keyword'],
  [' due = '],
  ['bills', 'function'],
  ['<'],
  ['Bill', 'type'],
  ['>('],
  ["'open'", 'string'],
  [', '],
  ['30', 'number'],
  [')'],
]

/** Words and code as a theme shows them. */
export function Sample({ theme }: { theme: Theme }) {
  const { colours, text, code } = theme
  return (
    <section
      className="settings-sample"
      aria-label="How it looks"
      style={{
        ...inColours(theme),
        fontFamily: familiesOf(text.font, 'text'),
        fontSize: text.size,
      }}
    >
      <div>
        <p>The bill for the boat is due on Friday.</p>
        <p style={{ color: 'var(--on)' }}>Paid</p>
        <p style={{ color: 'var(--waiting)' }}>Waits for your yes</p>
        <p style={{ color: 'var(--failed)' }}>The card was refused</p>
      </div>
      <pre style={{ fontFamily: familiesOf(code.font, 'code') }}>
        {CODE.map(([words, part]) => (
          <span key={words} style={{ color: part && colours.code[part] }}>
            {words}
          </span>
        ))}
      </pre>
    </section>
  )
}
