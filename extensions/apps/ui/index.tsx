import './apps.css'
import { Loaded, type OwnScreenProps } from '#packages/ui'
import { HomePage } from './home/home-page.tsx'
import { OwnPage } from './mine/own-page.tsx'
import { StorePage } from './store/store-page.tsx'
import { useOwn } from './views.ts'

export { OwnSide as Side } from './mine/own-side.tsx'
export { AppsShelf as Shelf } from './shelf.tsx'

/** Every extension, or the page of one. */
export default function Extensions({ route }: OwnScreenProps) {
  const { id, mine, own } = useOwn(route)
  if (!id) return <HomePage />
  return (
    <Loaded reading={mine} doing="Reading your extensions">
      {() => (own ? <OwnPage key={own.path} own={own} /> : <StorePage key={id} id={id} />)}
    </Loaded>
  )
}
