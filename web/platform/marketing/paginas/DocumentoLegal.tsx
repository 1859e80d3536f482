/*
 * Gives legal texts a common frame: a draft notice, the title, the date of the last update and
 * then the sections passed as children. The notice and the date are the same for every document
 * that uses it.
 */
import { TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { DATOS_LEGALES } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { useDesdeElInicio } from '@/platform/marketing/paginas/useIrAlAncla.ts'

/**
 * Serves both components: `titulo` becomes the `h1` of the document or the `h2` of a section.
 */
interface DocumentoLegalProps {
  readonly titulo: string
  readonly children: ReactNode
}

/** The page of a legal text, whose sections are `SeccionLegal`. */
export function DocumentoLegal({ titulo, children }: DocumentoLegalProps) {
  useDesdeElInicio()
  return (
    <main className="mx-auto max-w-3xl px-5 pt-10 pb-24 sm:px-8 lg:pt-16 lg:pb-32">
      <p role="note" className="flex gap-3 rounded-2xl bg-amber-100 px-5 py-4 text-amber-950 leading-snug">
        <TriangleAlert aria-hidden className="mt-0.5 size-5 shrink-0" />
        Documento en revisión. Esta versión es un borrador y puede cambiar antes de su publicación definitiva.
      </p>
      <h1 className="rotulo mt-12 text-noche">{titulo}</h1>
      <p className="mt-4 text-muted-foreground">Última actualización: {DATOS_LEGALES.actualizado}</p>
      {children}
    </main>
  )
}

/**
 * The `[&_ul]` classes style lists written as plain `ul` in the children, since Tailwind's base
 * styles strip bullets and indentation.
 */
export function SeccionLegal({ titulo, children }: DocumentoLegalProps) {
  return (
    <section className="mt-11 space-y-4 text-[1.0625rem] leading-relaxed [&_ul]:list-disc [&_ul]:space-y-2 [&_ul]:pl-5">
      <h2 className="rotulo-chico text-noche">{titulo}</h2>
      {children}
    </section>
  )
}
