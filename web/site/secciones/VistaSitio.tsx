import { type SyntheticEvent, useLayoutEffect, useRef } from 'react'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { aplicarTemaAElemento } from '@/core/tema/aplicarTemaAElemento.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'
import type { ResolverImagen } from '@/site/documento/imagenSitio.ts'
import { temaDelSitio } from '@/site/documento/temaDelSitio.ts'
import { RenderSitio } from '@/site/secciones/RenderSitio.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface VistaSitioProps {
  readonly sitio: DocumentoSitio
  readonly contenido: ContenidoEmpresa
  readonly resolverImagen?: ResolverImagen
  readonly className?: string
}

/**
 * A design as its visitors will see it, in the middle of a staff page: it wears its own theme and leads nowhere. Parts
 * that may be tried out, such as the tabs of the menu, carry `data-sitio-permitir`.
 */
export function VistaSitio({ sitio, contenido, resolverImagen, className }: VistaSitioProps) {
  const marco = useRef<HTMLDivElement>(null)
  const tema = JSON.stringify(temaDelSitio(sitio))
  useLayoutEffect(() => {
    if (marco.current) return aplicarTemaAElemento(marco.current, JSON.parse(tema))
  }, [tema])
  return (
    <div
      ref={marco}
      data-sitio-preview
      className={unirClases('bg-[hsl(var(--sitio-fondo))] text-[hsl(var(--sitio-tinta))]', className)}
      onClickCapture={detenerLoQueLlevaAfuera}
      onKeyDownCapture={(evento) => {
        if (evento.key === 'Enter' || evento.key === ' ') detenerLoQueLlevaAfuera(evento)
      }}
      onSubmitCapture={detener}
    >
      <RenderSitio sitio={sitio} contenido={contenido} resolverImagen={resolverImagen} preview />
    </div>
  )
}

function detenerLoQueLlevaAfuera(evento: SyntheticEvent): void {
  // Not checked with `instanceof`: inside a frame elements are of another window's class.
  const tocado = evento.target as Element
  if (tocado.closest('[data-sitio-permitir]')) return
  if (tocado.closest('a, button, [role="button"], [role="link"]')) detener(evento)
}

function detener(evento: SyntheticEvent): void {
  evento.preventDefault()
  evento.stopPropagation()
}
