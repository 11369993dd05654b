import { call } from './openrouter/request.ts'

/*
 * OpenRouter’s public lists of prices. They take no key and give up after 20 seconds.
 */

export async function modelEndpoints(
  model: string,
): Promise<{ endpoints?: unknown[]; description?: string }> {
  const { data } = await call<{ data?: object }>(`/models/${model}/endpoints`)
  return data ?? {}
}

export async function videoModels(): Promise<unknown[]> {
  const { data } = await call<{ data?: unknown[] }>('/videos/models')
  return data ?? []
}

export async function imageEndpoints(model: string): Promise<unknown[]> {
  const { endpoints } = await call<{ endpoints?: unknown[] }>(`/images/models/${model}/endpoints`)
  return endpoints ?? []
}
