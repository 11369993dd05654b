/** What providers add to a model’s name without it being another model, as a rule. */
const NOISE = /[-_.](?:instruct|it|chat|latest|hf|gguf|mlx|q\d(?:_k_[sml]|_\d)?|\d+bit|fp16|bf16)$/

/** Of these, what only says how the very same model is packed. */
const PACKED = /[-_.](?:latest|hf|gguf|mlx|q\d(?:_k_[sml]|_\d)?|\d+bit|fp16|bf16)$/

/** By provider, its names of models whose library id can’t be told from them. */
const ALIASES: ReadonlyMap<string, ReadonlyMap<string, string>> = new Map([
  ['apple', new Map([['system', 'apple/on-device']])],
  [
    'ollama',
    new Map([
      ['qwen3:latest', 'qwen/qwen3-8b'],
      ['gemma3:latest', 'google/gemma-3-4b-it'],
      ['gpt-oss:latest', 'openai/gpt-oss-20b'],
      ['llama3.2:latest', 'meta-llama/llama-3.2-3b-instruct'],
    ]),
  ],
])

/**
 * One key for the names that different providers give one model: "Qwen/Qwen3-8B-Instruct-GGUF"
 * and "qwen3:8b" are both "qwen38b".
 */
export function keyOf(id: string) {
  return norm(without(NOISE, undated(bareName(id))))
}

/**
 * Finds models by a name that another provider gives them, each within its group: a section, or a
 * maker. A date, then what else providers add, is left out only as long as one model is meant:
 * "gpt-5" and "gpt-5-chat" stand side by side, at prices of their own.
 */
export function modelIndex<Model extends { id: string; name: string }>(
  models: Iterable<Model>,
  groupOf: (model: Model) => string,
) {
  const byKey = new Map<string, Model[]>()
  function add(key: string, model: Model) {
    const alike = byKey.get(key)
    if (alike) alike.push(model)
    else byKey.set(key, [model])
  }
  for (const model of models) {
    const group = groupOf(model)
    for (const key of keysOf(model.id)) add(`${group} ${key}`, model)
    add(`${group} ${loosest(model.name)}`, model)
  }

  return (group: string, name: string): Model | undefined => {
    // A name without a letter or digit of ours would equal every other such name.
    if (!keyOf(name)) return undefined
    const alike = keysOf(name)
      .map((key) => byKey.get(`${group} ${key}`))
      .find((found) => found !== undefined)
    const meant = new Set(alike?.map(({ id }) => strictKeyOf(id)))
    return meant.size === 1 ? alike?.[0] : undefined
  }
}

/** From the surest to the loosest. */
function keysOf(id: string) {
  const dateless = norm(without(PACKED, undated(bareName(id))))
  return [`strict ${strictKeyOf(id)}`, `dateless ${dateless}`, loosest(id)]
}

function loosest(name: string) {
  return `loose ${keyOf(name)}`
}

/** The key of names that one provider uses side by side: only how a model is packed is left out. */
function strictKeyOf(id: string) {
  return norm(without(PACKED, bareName(id)))
}

function bareName(id: string) {
  const name = id.trim().toLowerCase()
  return name
    .slice(name.lastIndexOf('/') + 1)
    .replace(/:latest$/, '')
    .replace(/[@:]/g, '-')
}

function undated(name: string) {
  return name.replace(/-\d{8}$/, '').replace(/-\d{4}-\d{2}-\d{2}$/, '')
}

function without(endings: RegExp, name: string) {
  let rest = name
  for (let ending = 0; ending < 4; ending++) rest = rest.replace(endings, '')
  return rest
}

/** The library id of a provider’s own name, where only a table can tell it. */
export function aliasOf(provider: string, name: string) {
  const names = ALIASES.get(provider)
  return names?.get(name) ?? names?.get(name.toLowerCase())
}

/** A name as names are compared: only its letters a to z and digits, in lower case. */
export function norm(name: string) {
  return name.toLowerCase().replace(/[^a-z0-9]+/g, '')
}
