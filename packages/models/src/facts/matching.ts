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
  const undated = bareName(id)
    .replace(/-\d{8}$/, '')
    .replace(/-\d{4}-\d{2}-\d{2}$/, '')
  return norm(without(NOISE, undated))
}

/**
 * The same for names that one provider uses side by side, such as "gpt-5" and "gpt-5-chat": there
 * a chat or an instruct model, and one of another date, is another model.
 */
export function strictKeyOf(id: string) {
  return norm(without(PACKED, bareName(id)))
}

function bareName(id: string) {
  const name = id.trim().toLowerCase()
  return name
    .slice(name.lastIndexOf('/') + 1)
    .replace(/:latest$/, '')
    .replace(/[@:]/g, '-')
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
