import { useState } from 'react'
import type { McpView } from '#connectors/src'
import { TessaryError } from '#packages/contracts'
import { Btn, call, Failed, Field, request, Seg, say, usePress } from '#packages/ui'
import type { Said } from '../../../engine/types.ts'
import { type OwnKind, type OwnSheet, serverOf, sheetOf } from './own-sheet.ts'

const KINDS: { value: OwnKind; label: string }[] = [
  { value: 'command', label: 'MCP server on this computer' },
  { value: 'link', label: 'MCP server behind a link' },
  { value: 'api', label: 'API' },
]

const ADDRESS = {
  command: { label: 'Command', placeholder: 'npx some-server' },
  link: { label: 'Link', placeholder: 'https://example.com/mcp' },
  api: { label: 'Its OpenAPI link, or its address', placeholder: 'https://api.example.com' },
}

export function OwnForm({ server, onConnected }: { server?: McpView; onConnected(): void }) {
  const [sheet, setSheet] = useState(() => sheetOf(server))
  const { press, busy, problem } = usePress()
  const { kind, name, address } = sheet
  const whole = address.trim() !== '' && (kind === 'api' || name.trim() !== '')
  const kinds = server ? KINDS.filter(({ value }) => value !== 'api') : KINDS
  const enter = () => whole && press(connect)
  const field = (name: Exclude<keyof OwnSheet, 'kind'>) => ({
    value: sheet[name],
    onEnter: name === 'env' ? undefined : enter,
    onChange: (value: string) => setSheet({ ...sheet, [name]: value }),
  })

  async function connect() {
    say({ line: await (kind === 'api' ? connectApi(sheet) : saveServer(sheet, server?.name)) })
    onConnected()
  }
  return (
    <div className="settings-form">
      <Seg
        label="What it is"
        value={kind}
        options={kinds}
        onChange={(value) => setSheet({ ...sheet, kind: value })}
      />
      <Field
        {...field('address')}
        {...ADDRESS[kind]}
        line={
          server?.how === kind ? 'Left as it is, it keeps its arguments and its key.' : undefined
        }
      />
      <Field {...field('name')} label="Name" placeholder="weather" />
      {kind === 'command' && (
        <Field
          {...field('env')}
          label="Its environment"
          placeholder="NAME=value, one a line"
          line={server && 'A name without a value keeps the one it has.'}
          long
        />
      )}
      {kind === 'link' && <Field {...field('header')} label="Header" placeholder="Authorization" />}
      {kind !== 'command' && (
        <Field {...field('key')} label="Key" placeholder="If it asks for one" secret />
      )}
      <div className="settings-presses">
        <Btn kind="go" on={!busy && whole} onClick={enter}>
          {server ? 'Save' : 'Connect'}
        </Btn>
      </div>
      <Failed problem={problem} />
    </div>
  )
}

async function saveServer(sheet: OwnSheet, was?: string): Promise<string> {
  const path = was ? `/connectors/mcp/${encodeURIComponent(was)}` : '/connectors/mcp'
  const answer = await request<Said>(was ? 'PUT' : 'POST', path, serverOf(sheet))
  if (!answer.ok) throw new TessaryError(answer.line, { fix: answer.fix })
  return 'line' in answer ? answer.line : answer.name
}

async function connectApi({ address, key, name }: OwnSheet): Promise<string> {
  const input = { kind: 'api', address: address.trim(), key: key.trim(), name: name.trim() }
  const filled = Object.entries(input).filter(([, value]) => value)
  const card = await call('connectors.add', Object.fromEntries(filled))
  if (card.error) throw new TessaryError(card.error.line, card.error)
  return card.summary
}
