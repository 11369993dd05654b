import { Component, type ReactNode } from 'react'
import { problemOf } from '#packages/contracts'
import { Failed } from '../kit/failed.tsx'

interface CaughtProps {
  /** Where it is: what failed there may work elsewhere. */
  route: string
  /** What stands around the reason. */
  around?(reason: ReactNode): ReactNode
  children: ReactNode
}

/** Holds a failure in the column where it happened. Only a class can. */
export class Caught extends Component<CaughtProps, { failure?: { thrown: unknown } }> {
  override state: { failure?: { thrown: unknown } } = {}

  static getDerivedStateFromError(thrown: unknown) {
    return { failure: { thrown } }
  }

  override componentDidUpdate({ route }: CaughtProps) {
    if (this.state.failure && route !== this.props.route) this.again()
  }

  again = () => this.setState({ failure: undefined })

  override render() {
    const { failure } = this.state
    const { children, around = (reason) => reason } = this.props
    if (!failure) return children
    return around(
      <div className="k-loading">
        <Failed
          problem={problemOf(failure.thrown)}
          fix={{ label: 'Try again', onClick: this.again }}
        />
      </div>,
    )
  }
}
