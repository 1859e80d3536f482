/*
 * Shows which devices the product runs on and what it connects to, both mapped from the shared
 * copy. Adding an entry there is enough to show it here.
 */
import { Puzzle } from 'lucide-react'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EncabezadoSeccion } from '@/platform/marketing/bloques/EncabezadoSeccion.tsx'
import { PuntoFuerte } from '@/platform/marketing/bloques/PuntoFuerte.tsx'
import {
  DISPOSITIVOS_PLATAFORMA,
  INTEGRACIONES_PLATAFORMA,
} from '@/platform/marketing/contenido/ofertaPlataforma.ts'

/**
 * The devices stand two to a row and four from `lg`, so the present four fill either layout
 * evenly. `icon` is passed as a component under the name `icono`, leaving `PuntoFuerte` to render
 * it. The integrations are a wrapping row of pills, so their number is free.
 */
export function SeccionEquipos() {
  return (
    <section className="bg-niebla">
      <div className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-32">
        <EncabezadoSeccion
          etiqueta="Equipo e integraciones"
          titulo="En la caja, en la cocina y en la calle"
          texto="Funciona en el equipo que ya tienes y se conecta con las herramientas que ya usas."
        />
        <AparecerAlDesplazar className="mt-14 grid grid-cols-2 gap-x-5 gap-y-10 lg:grid-cols-4 lg:gap-x-8">
          {DISPOSITIVOS_PLATAFORMA.map(({ icon, titulo, texto }) => (
            <PuntoFuerte key={titulo} icono={icon} titulo={titulo} texto={texto} />
          ))}
        </AparecerAlDesplazar>
        <AparecerAlDesplazar className="mt-14 flex flex-wrap items-center gap-2.5">
          <span className="mr-2 flex items-center gap-2.5 font-semibold">
            <Puzzle aria-hidden className="size-5 text-enfasis" />
            Integraciones:
          </span>
          {INTEGRACIONES_PLATAFORMA.map((nombre) => (
            <span key={nombre} className="rounded-full bg-white px-4 py-2 font-medium text-sm">
              {nombre}
            </span>
          ))}
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}
