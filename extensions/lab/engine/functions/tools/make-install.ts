import { type FunctionContext, type FunctionResult, present } from '#packages/contracts'
import { toolSystem, WAYS } from '../../../catalogue/tools.ts'
import { waysHere } from '../../../catalogue/ways.ts'
import { wordsOf } from '../../play/session/block-words.ts'
import { readShelf } from '../../shelf/shelf-file.ts'
import { lab } from '../../state/lab.ts'
import { install } from '../../tools/install.ts'
import { installable } from '../../tools/tool-ways.ts'
import type { CatalogueTool } from '../../types/catalogue.ts'
import { askFirst } from './ask-first.ts'

interface InstallInput {
  tool: string
  /** The id of one of its ways. */
  way?: string
}

/** Installs a tool of the catalogue on this computer. */
export async function runMakeInstall(
  { tool: id, way: wish }: InstallInput,
  ctx: FunctionContext,
): Promise<FunctionResult> {
  // What can’t be installed is no question for the person.
  const tool = installable(id)
  const { name } = tool
  const refusal = await askFirst(ctx, {
    title: `Install ${name} on this computer?`,
    sub: `Its installer runs here as you, with the first of these ways found on this computer${wish ? ` (you asked for ${wish})` : ''}. What it prints shows in Add a tool, and a password it asks for is typed by you.`,
    facts: wayFacts(tool),
    go: 'Install',
    why: 'Lab always asks before an agent installs anything on this computer.',
    saidNo: 'You said no. Nothing was installed.',
    not: 'Not installed: you said no.',
  })
  if (refusal) return refusal

  const { way, link, view, already: isGoing } = await install(id, { way: wish })
  const { argv: _, ...shown } = way
  if (link) {
    return {
      summary: `${name} installs from its page: ${link}`,
      data: { tool: id, way: shown, link },
    }
  }
  const last = view?.blocks.at(-1)
  return {
    summary: isGoing
      ? `${name} is installing already, with ${way.name}`
      : `Installing ${name} with ${way.name}: ${way.command}`,
    open: '#/lab',
    data: present({
      tool: id,
      session: `install:${id}`,
      way: shown,
      state: view?.state ?? 'open',
      block: last && wordsOf(last),
    }),
  }
}

/** Every way that it could take on such a computer, in the order in which they are tried. */
function wayFacts(tool: CatalogueTool) {
  const own = readShelf(lab().root).ways?.[tool.id]
  const { way, others } = waysHere(tool, {
    system: toolSystem(process.platform),
    present: Object.keys(WAYS),
    own,
  })
  return (way ? [way, ...others] : []).map(({ link, command = '' }, index) => ({
    label: index === 0 ? 'Ways' : '',
    value: link ? `its page, ${link}` : command,
  }))
}
