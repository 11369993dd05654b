import { useShared } from '../shared.ts'

/** The look that screens are shown in. */
export function useTheme(): ['light' | 'dark', (theme: 'light' | 'dark') => void] {
  const [theme = 'light', setTheme] = useShared<'light' | 'dark'>('theme')
  return [theme, setTheme]
}
