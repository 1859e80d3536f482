/*
 * Derives a short list of dishes from the shared menu, worked out again when the menu or the count
 * changes.
 */
import { useMemo } from 'react'
import { destacados } from '@/site/menu/MenuPublico.ts'
import { useMenuPublico } from '@/site/menu/useMenuPublico.ts'

/** The dishes that the house recommends. */
export function useDestacados(cuantos = 6) {
  const { data: menu, isLoading } = useMenuPublico()
  const data = useMemo(() => menu && destacados(menu, cuantos), [menu, cuantos])
  return { data, isLoading }
}
