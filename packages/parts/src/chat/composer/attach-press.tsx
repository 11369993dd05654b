import { useRef } from 'react'
import { Btn, bridge, MARKS, Mark } from '#packages/ui'
import type { Attaching } from './use-attaching.ts'

/** Picks files, by the desktop app’s own picker where there is one. */
export function AttachPress({ attach, pick }: Pick<Attaching, 'attach' | 'pick'>) {
  const picker = useRef<HTMLInputElement>(null)
  function press() {
    if (bridge.pickFiles) pick(bridge.pickFiles)
    else picker.current?.click()
  }
  return (
    <>
      <Btn kind="quiet sm" onClick={press}>
        <Mark mark={MARKS.ATTACH} size={14} /> Attach
      </Btn>
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        onChange={({ target }) => {
          attach(target.files ?? [])
          // The same file can be picked again.
          target.value = ''
        }}
      />
    </>
  )
}
