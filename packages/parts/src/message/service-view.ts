import type { ReactNode } from 'react'
import type { InboxView } from '#packages/engine'

/** What a connector’s own view of a message is given. */
export interface ServiceViewProps<View = InboxView> {
  /** What the connector’s `view` made of it. */
  view: View
  /** Does what the view offers under this name. What the person picked joins the input. */
  press(name: string, picked?: Record<string, unknown>): Promise<unknown>
}

/** What `connectors/<id>/ui/index.tsx` exports. */
export interface ServiceViewModule {
  default(props: ServiceViewProps): ReactNode
}
