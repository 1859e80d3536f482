/*
 * Lays out the top of a page in a fixed order: the children, the word with its icon, the title as
 * the page's h1, then the text. Whatever is not given leaves no empty element behind.
 */
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface EncabezadoPaginaProps {
  readonly titulo: string
  /**
   * An empty string counts as no text.
   */
  readonly texto?: string | undefined
  /** A word above the title. */
  readonly lema?: { readonly Icono: LucideIcon; readonly texto: string } | undefined
  /** As narrow as the text below it. */
  readonly angosto?: boolean
  /** Stands above everything else. */
  readonly children?: ReactNode
}

/** How the site's quieter pages begin. */
export function EncabezadoPagina({ titulo, texto, lema, angosto = false, children }: EncabezadoPaginaProps) {
  // The title takes a top margin only without a lema, which otherwise brings the same margin
  // itself. Long words may break anywhere, so a title cannot overflow a narrow screen.
  return (
    <header>
      <Contenedor angosto={angosto} className="pt-6 pb-8 sm:pt-10 sm:pb-10">
        {children}
        {lema && (
          <p className="sitio-kicker mt-4 mb-3 flex items-center gap-2">
            <lema.Icono aria-hidden className="size-4 shrink-0" />
            {lema.texto}
          </p>
        )}
        <h1 className={unirClases('sitio-h sitio-h-seccion wrap-anywhere', !lema && 'mt-4')}>{titulo}</h1>
        {texto && <p className="sitio-texto mt-4 max-w-2xl text-lg text-pretty">{texto}</p>}
      </Contenedor>
    </header>
  )
}
