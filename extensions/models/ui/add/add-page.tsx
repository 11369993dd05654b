import { Btn, Head } from '#packages/ui'
import type { PageProps } from '../pages.ts'
import { ProviderOffers } from './provider-offers.tsx'
import { Ways } from './ways.tsx'

/** Where models can be added from, or what one provider has: "add/openrouter". */
export function AddPage({ parts, go }: PageProps) {
  const [provider] = parts
  if (!provider) {
    return (
      <>
        <Head title="Add a model" />
        <Ways onPick={(id) => go(`add/${encodeURIComponent(id)}`)} />
      </>
    )
  }
  return (
    <>
      <Head title="Add a model">
        <Btn kind="quiet sm" onClick={() => go('add')}>
          All ways
        </Btn>
      </Head>
      <ProviderOffers id={provider} go={go} />
    </>
  )
}
