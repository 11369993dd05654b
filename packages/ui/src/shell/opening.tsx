import { Pulse } from '../kit/pulse.tsx'

/** Stands in for a screen that is being loaded, once that takes a while. */
export function Opening({ children }: { children: string }) {
  return (
    <div className="k-loading late">
      <Pulse>{children}</Pulse>
    </div>
  )
}
