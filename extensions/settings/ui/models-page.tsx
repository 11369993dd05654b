import { Head, Screen } from '#packages/ui'

/** Settings › Models, which a failure may name: who does each kind of work, as Models shows it. */
export function ModelsPage() {
  return (
    <>
      <Head title="Models" />
      <Screen id="models" route="who" />
    </>
  )
}
