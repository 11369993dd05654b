import type { Problem } from '#packages/contracts'
import { Failed } from '../../kit/failed.tsx'
import { Stage } from '../stage.tsx'

/** Why there is no screen, in its place. */
export function NoScreen(props: {
  name: string
  logo?: string
  problem: Problem
  onAgain(): void
}) {
  const { name, logo, problem, onAgain } = props
  return (
    <Stage name={name} logo={logo}>
      <div className="k-loading">
        <Failed problem={problem} fix={{ label: 'Try again', onClick: onAgain }} />
      </div>
    </Stage>
  )
}
