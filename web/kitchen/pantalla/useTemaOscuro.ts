import { useTheme } from 'next-themes'
import { useLayoutEffect } from 'react'

/**
 * Darkens a kitchen's screen, whatever colours the staff have chosen for their own, and leaves their choice as it was.
 */
export function useTemaOscuro(): void {
  const { theme } = useTheme()
  useLayoutEffect(() => {
    const { classList } = document.documentElement
    classList.add('dark')
    return () => {
      if (theme !== 'dark') classList.remove('dark')
    }
  }, [theme])
}
