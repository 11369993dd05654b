import type { home } from '../../engine/home.ts'

export type HomeView = Awaited<ReturnType<ReturnType<typeof home>>>
