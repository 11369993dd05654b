import { useEffect, useState } from 'react'
import { took } from '#packages/ui'

/** How long something took, in words; from `since` on it counts. */
export function useSecs(since: number | undefined, secs?: number): string | undefined {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (since === undefined) return
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [since])
  if (since === undefined) return secs === undefined ? undefined : took(secs)
  return took(Math.max(1, secs ?? 0, Math.round((now - since) / 1000)))
}
