/*
 * Shows the steps for switching as a numbered list on an orange ground, taking the texts from the
 * shared copy and the numbers from their positions. Theme colours are overridden through CSS
 * variables, so the shared heading needs no variant of its own.
 */
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EncabezadoSeccion } from '@/platform/marketing/bloques/EncabezadoSeccion.tsx'
import { PASOS_CAMBIO } from '@/platform/marketing/contenido/ofertaPlataforma.ts'

/**
 * The `--color-brasa` override sits on a wrapper around the heading only. On the section it would
 * also darken the section's own `bg-brasa`, and the rings around the numbers with it. Those rings
 * match the ground and so cut gaps in the connecting line, which at `top-8` (2rem) runs through
 * the middle of the 4rem squares.
 */
export function SeccionCambio() {
  return (
    // On orange only the darkest text can be read.
    <section className="bg-brasa [--muted-foreground:221_45%_16%]">
      <div className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-32">
        <div className="[--color-brasa:var(--color-noche)] [--color-marino:var(--color-noche)]">
          <EncabezadoSeccion
            centro
            etiqueta="Cambiarte es fácil"
            titulo="Tu restaurante en Tavrix, hoy mismo"
            texto="No tienes que escribir tu menú platillo por platillo: sube una foto o un PDF y revisa lo que propone la inteligencia artificial."
          />
        </div>
        <AparecerAlDesplazar className="relative mt-16">
          <span aria-hidden className="absolute inset-x-0 top-8 hidden h-0.5 bg-noche/30 md:block" />
          <ol className="relative grid gap-10 md:grid-cols-4 md:gap-8">
            {PASOS_CAMBIO.map(({ titulo, texto }, lugar) => (
              <li key={titulo} className="max-md:grid max-md:grid-cols-[auto_1fr] max-md:gap-x-5">
                <span
                  aria-hidden
                  className="grid size-16 place-content-center rounded-2xl bg-noche font-display font-extrabold text-4xl text-white ring-8 ring-brasa max-md:row-span-2"
                >
                  {lugar + 1}
                </span>
                <h3 className="rotulo-chico md:mt-6">{titulo}</h3>
                <p className="mt-2.5 text-muted-foreground leading-relaxed">{texto}</p>
              </li>
            ))}
          </ol>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}
