import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { type ReactNode, useState } from 'react'

/** Keeps the views that everything in it reads. */
export function Live({ children }: { children: ReactNode }) {
  const [views] = useState(() => new QueryClient())
  return <QueryClientProvider client={views}>{children}</QueryClientProvider>
}
