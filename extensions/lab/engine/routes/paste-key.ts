import { type Ask, present } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { keepKey } from '../fence/keys.ts'
import { pileFor } from '../places/workspace.ts'
import { lab } from '../state/lab.ts'
import { text } from './asked.ts'

/** Keeps a key that the person pasted, and answers the ask that waits for it. */
export async function pasteKey(
  experiment: string,
  name: string,
  body: Record<string, unknown>,
): Promise<{ line: string; key: { name: string; about: string; site?: string } }> {
  pileFor(experiment)
  const { asks } = lab().e
  const ask = askFor(experiment, name, text(body.ask))
  const { about, site } = await keepKey(
    experiment,
    present({
      name,
      value: text(body.value),
      about: ask?.paste?.label ?? (text(body.about) || undefined),
      site: ask?.facts?.find(({ label }) => label === 'For')?.value,
    }),
  )
  if (ask && asks.get(ask.id)?.state === 'waiting') asks.answer(ask.id, 'kept')
  return {
    line: `Kept ${about} in ${platformWords().keyring}, as ${name}`,
    key: present({ name, about, site }),
  }
}

function askFor(experiment: string, name: string, id: string): Ask | undefined {
  const { asks } = lab().e
  const ask = id ? asks.get(id) : undefined
  if (ask?.paste?.name === name) return ask
  const to = `/lab/experiments/${experiment}/keys/${name}`
  return asks
    .waiting()
    .find(({ app, paste }) => app === 'lab' && paste?.name === name && paste.to === to)
}
