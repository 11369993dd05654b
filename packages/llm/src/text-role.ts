import { TessaryError } from '#packages/contracts'

const REFUSED: Record<string, string> = {
  judge: 'Decisions go to Jev (packages/jev), not to a text model.',
  media: 'Pictures, video and sound are made through Studio, not a text model.',
  helper: 'Helpers bring their own models.',
}

/** Refuses the roles that no text model does, and an agent’s call that names no model. */
export function mustWriteText(role: string, named?: string) {
  if (Object.hasOwn(REFUSED, role)) throw new TessaryError(REFUSED[role] ?? role)
  if (role === 'agent' && !named) {
    throw new TessaryError('The agent’s model comes from Chat’s pill.', {
      detail: 'llm.run("agent", …) needs opts.model',
    })
  }
}
