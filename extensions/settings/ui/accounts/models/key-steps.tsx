import type { ConnectWords } from '#packages/models'
import { Bold } from '../bold.tsx'

/** Where a company’s keys are made, folded until somebody asks. */
export function KeySteps({ connect, open }: { connect: ConnectWords; open?: boolean }) {
  const { page, steps = [] } = connect
  if (!page) return null
  return (
    <details className="settings-steps" open={open}>
      <summary>Where do I get a key?</summary>
      <ol>
        {steps.map((step) => (
          <li key={step}>
            <Bold>{step}</Bold>
          </li>
        ))}
      </ol>
      <a className="k-btn sm" href={page} target="_blank" rel="noreferrer">
        Open {new URL(page).host}
      </a>
    </details>
  )
}
