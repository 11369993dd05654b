/**
 * Where the outside services answer. Tests put a fake in their place through the `fetch` that
 * every caller is given.
 */
export const ADDRESSES = {
  openrouter: 'https://openrouter.ai',
  anthropic: 'https://api.anthropic.com',
  anthropicConsole: 'https://platform.claude.com',
  openai: 'https://api.openai.com',
  openaiPlatform: 'https://platform.openai.com',
  huggingface: 'https://huggingface.co',
  huggingfaceRouter: 'https://router.huggingface.co',
  runware: 'https://runware.ai',
  runwareApi: 'https://api.runware.ai',
  runwareAccount: 'https://my.runware.ai',
  elevenlabs: 'https://api.elevenlabs.io',
  ollama: 'https://ollama.com',
  ollamaRegistry: 'https://registry.ollama.ai',
  lmStudio: 'https://lmstudio.ai',
  mlx: 'https://github.com/ml-explore/mlx-lm',
} as const
