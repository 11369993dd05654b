import { Code, Field } from '#packages/ui'
import { Bold } from '../bold.tsx'
import { FileField } from './file-field.tsx'
import { type WayStep, wrongValue } from './way-fields.ts'

/** One step of a way: what to do, the page to do it on, what to copy there or to bring back. */
export function Step(props: {
  step: WayStep
  /** Undefined also while the page isn’t whole. */
  page?: string
  value?: string
  onChange(value: string): void
  onEnter(): void
}) {
  const { step, page, value = '', onChange, onEnter } = props
  const { text, open, copy, field, label = 'Your key', hint, optional } = step
  return (
    <li>
      <p>
        <Bold>{text}</Bold>
      </p>
      {open && (
        <a
          className="k-btn sm"
          href={page}
          aria-disabled={page ? undefined : true}
          target="_blank"
          rel="noreferrer"
        >
          Open {new URL(open).host.replace(/^www\./, '')}
        </a>
      )}
      {copy && <Code>{copy}</Code>}
      {field === 'json' && (
        <FileField label={label} hint={hint} value={value} onChange={onChange} />
      )}
      {field && field !== 'json' && (
        <Field
          label={optional ? `${label} (if you like)` : label}
          value={value}
          onChange={onChange}
          onEnter={onEnter}
          placeholder={hint ?? (step.starts && `${step.starts}…`)}
          secret={field === 'token'}
          wrong={wrongValue(step, value)}
        />
      )}
    </li>
  )
}
