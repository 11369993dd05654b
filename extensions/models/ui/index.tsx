import './models.css'
import { type OwnScreenProps, partsOf } from '#packages/ui'
import { ModelPage } from './page/model-page.tsx'
import { PAGES } from './pages.ts'

export { ModelsShelf as Shelf } from './shelf.tsx'

/** One page of Models. What names none is a model: "anthropic%2Fclaude-haiku-5.5". */
export default function Models({ route, go }: OwnScreenProps) {
  const [first = '', ...parts] = partsOf(route)
  const Page = Object.hasOwn(PAGES, first) && PAGES[first]
  if (Page) return <Page key={route} parts={parts} go={go} />
  // A link that somebody typed has its slashes as they are.
  return <ModelPage key={route} id={[first, ...parts].join('/')} go={go} />
}
