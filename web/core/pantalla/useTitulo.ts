import { use, useEffect } from 'react'
import { ContextoEmpresa } from '@/core/empresa/useTenant.ts'

/** What a tab, the browser's history and a screen reader call a page: "Inventario | Comal". */
export function tituloDePagina(pagina: string | undefined, nombre = ''): string {
  const sitio = nombre || 'Tavrix'
  return !pagina ? sitio : pagina.includes(sitio) ? pagina : `${pagina} | ${sitio}`
}

/** Names the page for as long as it stands. One that search engines find has `useSeo`. */
export function useTitulo(pagina: string): void {
  const nombre = use(ContextoEmpresa)?.company?.name
  useEffect(() => {
    document.title = tituloDePagina(pagina, nombre)
    return () => {
      document.title = tituloDePagina(undefined, nombre)
    }
  }, [pagina, nombre])
}
