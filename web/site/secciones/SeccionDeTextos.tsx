/*
 * Reads a section's loosely typed data and draws whatever texts it finds, in a fixed order. A
 * kicker or a button alone is not enough: without a title or a paragraph nothing is drawn.
 */
import { textoOpcional } from '@/core/texto/textoOpcional.ts'
import type { DatosSeccion } from '@/site/documento/DocumentoSitio.ts'
import { esCta } from '@/site/documento/llamadaAccion.ts'
import { parrafos } from '@/site/documento/parrafos.ts'
import { ParCtas } from '@/site/secciones/ParCtas.tsx'

/** A section's texts and buttons, without a layout of its own. */
export function SeccionDeTextos({ datos }: { readonly datos: DatosSeccion }) {
  const kicker = texto(datos.kicker)
  const titulo = texto(datos.titulo)
  // The subtitle's paragraphs come first and look like those of the text.
  const cuerpo = [...parrafos(datos.subtitulo), ...parrafos(datos.texto)]
  if (!titulo && cuerpo.length === 0) return null
  return (
    <section className="mx-auto grid max-w-3xl gap-4 px-5 py-16">
      {kicker && <p className="text-sm text-muted-foreground">{kicker}</p>}
      {titulo && <h2 className="text-3xl font-semibold text-balance">{titulo}</h2>}
      {cuerpo.map((parrafo) => (
        <p key={parrafo} className="text-pretty">
          {parrafo}
        </p>
      ))}
      {esCta(datos.cta) && <ParCtas cta={datos.cta} texto={texto(datos.cta_texto)} />}
    </section>
  )
}

/**
 * The data may hold values of any type; a number such as 42 counts as no text instead of being
 * printed.
 */
function texto(valor: unknown): string | undefined {
  return typeof valor === 'string' ? textoOpcional(valor) : undefined
}
