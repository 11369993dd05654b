import './design.css'
import type { OwnScreenProps } from '#packages/ui'
import { DesignHomePage } from './home/design-home.tsx'
import { OpenDesignPage } from './open/open-design.tsx'
import { openAt } from './places.ts'

export { DesignShelf as Shelf } from './shelf/design-shelf.tsx'
export { DesignSide as Side } from './side/design-side.tsx'

/** All designs, or one: its canvas, a screen on it, or another page of it ("pr-1/play/cart"). */
export default function Design({ route }: OwnScreenProps) {
  const at = openAt(route)
  return at.design ? <OpenDesignPage key={at.design} id={at.design} at={at} /> : <DesignHomePage />
}
