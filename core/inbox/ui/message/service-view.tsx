import { type ReactNode, Suspense } from 'react'
import { TessaryError } from '#packages/contracts'
import type { InboxView } from '#packages/engine'
import { request, say } from '#packages/ui'
import type { OriginView } from '../../engine/types.ts'

/** A message as its own connector draws it. Without such a drawing, `children` and the presses. */
export function ServiceView(props: {
  origin: OriginView
  view: InboxView
  show(view: OriginView): void
  children: ReactNode
}) {
  return props.children
}
