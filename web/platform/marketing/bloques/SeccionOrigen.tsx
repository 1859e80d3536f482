/*
 * Tells in two columns how the platform began: the story with the logo and a link on one side, the
 * team's photo with the prize badge on the other. Names, town, prize and pictures come from
 * `CASO_EXITO`, some read here and some inside `FotoCaso` and `InsigniaReconocimiento`. Each
 * column is wrapped in its own `AparecerAlDesplazar`.
 */
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EnlaceConFlecha } from '@/platform/marketing/bloques/EnlaceConFlecha.tsx'
import { EtiquetaPildora } from '@/platform/marketing/bloques/EtiquetaPildora.tsx'
import { FotoCaso } from '@/platform/marketing/bloques/FotoCaso.tsx'
import { InsigniaReconocimiento } from '@/platform/marketing/bloques/InsigniaReconocimiento.tsx'
import { CASO_EXITO } from '@/platform/marketing/contenido/datosDeMuestra.ts'

/** Where the platform was born, with the way to the whole story. */
export function SeccionOrigen() {
  // The year in "En 2026" and the link's path are written out below, so they must be changed by
  // hand along with the data.
  const { nombre, ciudad, inicio, premio, premioEvento, logo } = CASO_EXITO
  // The photo needs its `relative`: the blurred glow before it is positioned, and would otherwise
  // be painted over it. The `{' '}` keeps the space that JSX drops at a line break.
  return (
    <section className="sobre-oscuro overflow-hidden bg-noche text-white">
      <div className="mx-auto grid max-w-7xl items-center gap-14 px-5 py-20 sm:px-8 lg:grid-cols-[1.15fr_1fr] lg:py-28">
        <AparecerAlDesplazar>
          <EtiquetaPildora oscuro>Origen</EtiquetaPildora>
          <h2 className="rotulo mt-5">
            Nació en un restaurante <span className="text-brasa">de verdad</span>
          </h2>
          <p className="mt-6 max-w-[58ch] text-lg text-white/75 leading-relaxed">
            Tavrix se construyó dentro de {nombre}, en {ciudad}, desde su primer día, en {inicio}. Cada
            función se probó antes en el servicio diario: la caja, la cocina, los pedidos en línea, el reparto
            y los números del negocio. En 2026, {nombre} recibió el reconocimiento{' '}
            <strong className="text-white">{premio}</strong> en los {premioEvento}.
          </p>
          <div className="mt-9 flex flex-wrap items-center gap-x-9 gap-y-5">
            <img src={logo} alt={nombre} width={126} height={48} loading="lazy" />
            <EnlaceConFlecha a="/casos/pelkor-sushi" className="text-brasa">
              Conoce la historia completa
            </EnlaceConFlecha>
          </div>
        </AparecerAlDesplazar>
        <AparecerAlDesplazar delay={150} className="relative mx-auto w-full max-w-md">
          <div aria-hidden className="absolute inset-2 rotate-3 rounded-3xl bg-brasa/45 blur-2xl" />
          <FotoCaso className="relative" />
          <div className="absolute -top-6 right-0 sm:-right-6">
            <InsigniaReconocimiento claro />
          </div>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}
