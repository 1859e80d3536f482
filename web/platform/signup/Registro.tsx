/*
 * Holds the state of the whole sign-up page and picks one of two views by it: the form while there
 * is no answer, the finished screen once there is one. What is typed flows up from the form and
 * back down to the address strip on narrow screens and the product scene on wide ones, so both
 * follow the typing.
 */
import { useState } from 'react'
import { Link } from 'react-router'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { CASO_EXITO } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { META_PAGINAS } from '@/platform/marketing/contenido/metaPaginas.ts'
import type { RespuestaRegistro } from '@/platform/signup/backendDelAlta.ts'
import { EscenaProducto } from '@/platform/signup/EscenaProducto.tsx'
import { FormularioRegistro } from '@/platform/signup/FormularioRegistro.tsx'
import { RegistroListo } from '@/platform/signup/RegistroListo.tsx'
import { DATOS_VACIOS } from '@/platform/signup/reglasRegistro.ts'

/** A new restaurant signs up: the place first, then the person who runs it. */
export default function Registro() {
  useMetaPagina(META_PAGINAS['/registro'])
  // Kept above the form, because the finished screen still needs the mail address after the form
  // is gone.
  const [datos, setDatos] = useState(DATOS_VACIOS)
  // Nothing here sets this back to null, so the form stays away once the restaurant exists.
  const [respuesta, setRespuesta] = useState<RespuestaRegistro | null>(null)
  return (
    <div className="grid lg:grid-cols-[minmax(0,1fr)_minmax(0,1fr)]">
      <main className="min-w-0">
        <p className="flex min-w-0 items-center gap-2.5 bg-noche px-5 py-3 text-sm text-white lg:hidden">
          <span aria-hidden className="size-2 shrink-0 rounded-full bg-emerald-400" />
          <span className="truncate">
            {datos.slug || 'turestaurante'}.{dominioRaiz()}
          </span>
        </p>
        <div className="mx-auto w-full max-w-xl px-5 py-8 sm:py-10 lg:px-10">
          {respuesta ? (
            <RegistroListo
              key={datos.email}
              respuesta={respuesta}
              datos={datos}
              onCorregido={(email, corregida) => {
                // A different address also changes the `key` of the finished screen, which is
                // mounted afresh: its countdown starts again at 60 and the old resend message is
                // gone.
                setDatos({ ...datos, email })
                setRespuesta(corregida)
              }}
            />
          ) : (
            <FormularioRegistro
              datos={datos}
              onCambio={(cambios) => setDatos((previos) => ({ ...previos, ...cambios }))}
              onListo={(lista) => {
                setRespuesta(lista)
                // The form may have been left scrolled far down, and the new screen focuses its
                // heading with `preventScroll`, so the way up has to be made here.
                window.scrollTo(0, 0)
              }}
            />
          )}
        </div>
      </main>
      <aside className="sticky top-18 hidden h-[calc(100dvh-4.5rem)] flex-col justify-between gap-6 overflow-hidden bg-noche px-10 py-10 lg:flex xl:px-14">
        <p className="rotulo-chico text-white xl:text-3xl">
          Caja, cocina, pedidos en línea y reparto,{' '}
          <span className="text-white/60">trabajando juntos desde el primer día.</span>
        </p>
        <EscenaProducto nombre={datos.nombre} slug={datos.slug} />
        <p className="text-sm text-white/70">
          Probado en{' '}
          <Link to="/casos/pelkor-sushi" className="text-white underline underline-offset-4">
            {CASO_EXITO.nombre}, {CASO_EXITO.premio} — {CASO_EXITO.premioEvento}
          </Link>
          .
        </p>
      </aside>
    </div>
  )
}
