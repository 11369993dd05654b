import { QueryClientProvider } from '@tanstack/react-query'
import { type ReactNode, useEffect, useState } from 'react'
import { useReach } from './reach.ts'
import { keptViews } from './views.ts'

/** Keeps the views that everything in it reads, and keeps them true. */
export function Live({ children }: { children: ReactNode }) {
  const { hear } = useReach()
  const [views] = useState(keptViews)
  useEffect(() => hear(views.hear), [hear, views])
  return <QueryClientProvider client={views.client}>{children}</QueryClientProvider>
}
