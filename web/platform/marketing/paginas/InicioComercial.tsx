/*
 * Puts together the public home page from ten sections in a fixed reading order. None of them
 * receives props or hands anything to the next, so a section can be moved or taken out by its line
 * alone.
 */
import { SeccionOrigen } from '@/platform/marketing/bloques/SeccionOrigen.tsx'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { META_PAGINAS } from '@/platform/marketing/contenido/metaPaginas.ts'
import { SeccionCambio } from '@/platform/marketing/inicio/SeccionCambio.tsx'
import { SeccionDestacados } from '@/platform/marketing/inicio/SeccionDestacados.tsx'
import { SeccionEquipos } from '@/platform/marketing/inicio/SeccionEquipos.tsx'
import { SeccionLlamadaFinal } from '@/platform/marketing/inicio/SeccionLlamadaFinal.tsx'
import { SeccionModulos } from '@/platform/marketing/inicio/SeccionModulos.tsx'
import { SeccionPortada } from '@/platform/marketing/inicio/SeccionPortada.tsx'
import { SeccionPreguntas } from '@/platform/marketing/inicio/SeccionPreguntas.tsx'
import { SeccionProblemas } from '@/platform/marketing/inicio/SeccionProblemas.tsx'
import { SeccionSinInternet } from '@/platform/marketing/inicio/SeccionSinInternet.tsx'

export function InicioComercial() {
  // The entry is looked up by the page's path, so the key here has to be the one under which the
  // table holds it.
  useMetaPagina(META_PAGINAS['/'])
  return (
    <main>
      <SeccionPortada />
      <SeccionProblemas />
      <SeccionSinInternet />
      <SeccionDestacados />
      <SeccionModulos />
      <SeccionOrigen />
      <SeccionCambio />
      <SeccionEquipos />
      <SeccionPreguntas />
      <SeccionLlamadaFinal />
    </main>
  )
}
