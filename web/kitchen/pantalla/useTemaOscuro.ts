import { useTheme } from 'next-themes'
import { useLayoutEffect } from 'react'

/** A kitchen's screen is dark whatever the staff have chosen for theirs, and leaves that as it was. */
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
