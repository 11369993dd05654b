import type { TessaryView } from '../views.ts'

/** While the relay server can’t be reached, what one writes waits here. */
export function Offline({ view }: { view: TessaryView }) {
  return !view.connected && <span className="tessary-offline">Offline: messages wait</span>
}
