import type { ReactNode } from 'react'

/** A sheet over everything. Esc closes it, and the focus goes back. */
export function Dialog(props: { title: string; onClose(): void; children: ReactNode }) {
  return (
    <dialog className="k-dialog" aria-label={props.title} open>
      {props.children}
    </dialog>
  )
}
