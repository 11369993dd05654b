import { useEffect, useRef } from 'react'
import { Btn, Failed, Pulse, usePress } from '#packages/ui'
import { KeyForm } from './key-form.tsx'
import { pressRouter, problemOfRouter, type RouterPress, useRouter } from './router.ts'

/** OpenRouter takes a key, or a sign-in in the browser that makes one. */
export function RouterKey(props: { looks?: string; main?: boolean; onConnected?(): void }) {
  const { looks, main, onConnected } = props
  const { view: account, show } = useRouter()
  const { press, busy, problem } = usePress()
  const state = account?.state
  const trying = state === 'checking' || state === 'waiting'
  const tried = useRef(false)
  useEffect(() => {
    if (tried.current && state === 'connected') onConnected?.()
    tried.current = trying
  }, [state, trying, onConnected])
  const ask = (what: RouterPress, body?: { key: string }) =>
    press(async () => show(await pressRouter(what, body)))

  if (state === 'waiting') {
    return (
      <>
        <Pulse>Sign in to OpenRouter in your browser. This goes on by itself.</Pulse>
        <div className="settings-presses">
          <Btn kind="sm" onClick={() => ask('browser')}>
            Open it again
          </Btn>
          <Btn kind="quiet sm" onClick={() => ask('cancel')}>
            Stop waiting
          </Btn>
        </div>
        <Failed problem={problem} />
      </>
    )
  }
  return (
    <KeyForm
      name="OpenRouter"
      looks={looks}
      main={main}
      busy={busy || state === 'checking'}
      problem={problem ?? (account && problemOfRouter(account))}
      instead={
        <Btn on={!busy && !trying} onClick={() => ask('browser')}>
          Sign in instead
        </Btn>
      }
      onConnect={(key) => ask('key', { key })}
    />
  )
}
