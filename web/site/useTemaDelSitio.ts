import { useEffect, useLayoutEffect } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { soltarTemaDeArranque } from '@/core/tema/temaDeArranque.ts'
import { cambiarBajoElTema } from '@/core/tema/temasDelDocumento.ts'
import { useTemaEnDocumento } from '@/core/tema/useTemaEnDocumento.ts'
import { tieneSecciones } from '@/site/documento/seccionesVisibles.ts'
import { temaDelSitio } from '@/site/documento/temaDelSitio.ts'
import '@/site/secciones/sitio.css'

interface AspectoSitio {
  readonly oscuro: boolean
  /** Whether the design is known; before, the page would show in colours that are not the restaurant's. */
  readonly listo: boolean
}

/** Dresses every public page as the restaurant designed its site, and remembers the theme for the next visit. */
export function useTemaDelSitio(): AspectoSitio {
  useLayoutEffect(() => {
    const { dataset } = document.documentElement
    dataset.site = 'consumer'
    return () => {
      delete dataset.site
    }
  }, [])
  const { company } = useTenant()
  const { content, isLoading, isError } = useContenidoEmpresa()
  const { sitio } = content
  const tema = tieneSecciones(sitio) && sitio.tema ? temaDelSitio(sitio) : null
  useTemaEnDocumento(tema)
  useOscuroSinDiseno(tema === null)

  // Until the design has been read, the theme of the last visit is the best guess.
  const leido = company !== null && !isLoading && !isError
  const texto = JSON.stringify(tema)
  useEffect(() => {
    if (leido) soltarTemaDeArranque(JSON.parse(texto))
  }, [leido, texto])

  const { sitioTema, sitioModo } = document.documentElement.dataset
  return {
    oscuro: (leido ? tema?.modo : sitioModo) !== 'claro',
    listo: !isLoading || sitioTema !== undefined,
  }
}

/** A site without a design is dark. The server has marked its page so too, for the first paint. */
function useOscuroSinDiseno(activo: boolean): void {
  useLayoutEffect(() => {
    if (!activo) return
    const { dataset } = document.documentElement
    cambiarBajoElTema(() => {
      dataset.sitioModo = 'oscuro'
    })
    return () =>
      cambiarBajoElTema(() => {
        delete dataset.sitioModo
      })
  }, [activo])
}
