/*
 * Stacks the sections of the component gallery under one header, which also carries the theme
 * button. This component holds no state and passes nothing down, so the sections do not depend on
 * one another through it.
 */
import { SwatchBook } from 'lucide-react'
import { MuestraArchivos } from '@/app/muestra/MuestraArchivos.tsx'
import { MuestraBotones } from '@/app/muestra/MuestraBotones.tsx'
import { MuestraCaja } from '@/app/muestra/MuestraCaja.tsx'
import { MuestraCampos } from '@/app/muestra/MuestraCampos.tsx'
import { MuestraCapas } from '@/app/muestra/MuestraCapas.tsx'
import { MuestraColores } from '@/app/muestra/MuestraColores.tsx'
import { MuestraDatos } from '@/app/muestra/MuestraDatos.tsx'
import { MuestraGraficas } from '@/app/muestra/MuestraGraficas.tsx'
import { MuestraMapa } from '@/app/muestra/MuestraMapa.tsx'
import { MuestraPeriodos } from '@/app/muestra/MuestraPeriodos.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { BotonTema } from '@/core/marco/perfil/BotonTema.tsx'

/** Every component in its states, for whoever builds a screen. It exists while developing only. */
export default function Muestra() {
  // The order here is the order on the page. The sections take no props, so a new one needs only
  // its import and a place in this list; width and outer padding come from the main element.
  return (
    <main className="mx-auto max-w-6xl px-4 py-6">
      <PageHeader
        titulo="Componentes"
        icono={SwatchBook}
        descripcion="De aquí toman las pantallas todo lo que muestran"
      >
        <BotonTema />
      </PageHeader>
      <MuestraBotones />
      <MuestraCampos />
      <MuestraPeriodos />
      <MuestraArchivos />
      <MuestraCaja />
      <MuestraDatos />
      <MuestraGraficas />
      <MuestraMapa />
      <MuestraCapas />
      <MuestraColores />
    </main>
  )
}
