/*
 * Builds a complete home page out of ready sections in a fixed order, from the welcome to a
 * closing invitation. The texts in hero go to the welcome alone; the city comes from the tenant's
 * contact and the name from the current company. What the restaurant offers decides whether the
 * promotions section appears, and whether the closing words speak of ordering online or of a
 * visit.
 */
import { MapPin } from 'lucide-react'
import { Link } from 'react-router'
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { Bienvenida } from '@/site/inicio/Bienvenida.tsx'
import { Favoritos } from '@/site/inicio/Favoritos.tsx'
import { Ocasiones } from '@/site/inicio/Ocasiones.tsx'
import { Ventajas } from '@/site/inicio/Ventajas.tsx'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import { PreguntasFrecuentes } from '@/site/preguntas/PreguntasFrecuentes.tsx'
import { ResenasGoogle } from '@/site/resenas/ResenasGoogle.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import '@/site/secciones/sitio.css'

/** The home of a restaurant that has designed none: whole from its first day, around the few texts that it may have. */
export function InicioPropio({ hero }: Pick<ContenidoEmpresa, 'hero'>) {
  // The contact may lack a city or hold only blanks. Both reach Bienvenida as an empty string,
  // which makes it greet without a city.
  const { contact } = useTenant()
  // An empty string from modosDePedir means that there is no way to order online. The closing
  // section then says 'Ven a visitarnos' and its button 'Ver el menú', in place of 'Arma tu pedido
  // en minutos o ven a visitarnos' and 'Ordenar ahora'. The button leads to the menu in both
  // cases.
  const enLinea = modosDePedir() !== ''
  // The wrapper around ResenasGoogle has padding of its own, which would leave a gap whenever the
  // reviews render nothing; empty:hidden takes it away then. This works only as long as the
  // wrapper holds nothing else, so a heading for the reviews cannot simply be put beside them.
  return (
    <div className="sitio">
      <Bienvenida hero={hero} ciudad={contact.city?.trim() ?? ''} />
      <Ventajas />
      <Favoritos />
      <Ocasiones empresa={nombreEmpresa()} />
      {seOfrece('promociones') && (
        <section className="sitio-promocion">
          <Contenedor className="flex flex-wrap items-center justify-between gap-x-12 gap-y-8 py-14 sm:py-20">
            <div>
              <p className="sitio-kicker mb-3">No te lo pierdas</p>
              <h2 className="sitio-h sitio-h-seccion">
                Promos de
                <br />
                la semana
              </h2>
              <p className="sitio-texto mt-4 text-lg">Consulta las promociones vigentes.</p>
            </div>
            <Link to="/promociones" className="sitio-btn sitio-btn-invertido">
              Ver promociones
            </Link>
          </Contenedor>
        </section>
      )}
      <div className="pt-16 empty:hidden sm:pt-20">
        <ResenasGoogle />
      </div>
      <div className="pt-16 sm:pt-20">
        <PreguntasFrecuentes />
      </div>
      <section className="sitio-seccion sitio-cierre">
        <Contenedor angosto className="text-center">
          <MapPin className="mx-auto mb-4 size-8 text-(--tinta-kicker)" strokeWidth={1.6} aria-hidden />
          <p className="sitio-kicker mb-3">Te esperamos</p>
          <h2 className="sitio-h sitio-h-seccion">¿Se te antojó?</h2>
          <p className="sitio-texto mt-4 mb-8 text-lg text-pretty">
            {enLinea ? 'Arma tu pedido en minutos o ven' : 'Ven'} a visitarnos: siempre hay lugar para uno
            más.
          </p>
          <Link to="/menu" className="sitio-btn sitio-btn-primario">
            {enLinea ? 'Ordenar ahora' : 'Ver el menú'}
          </Link>
        </Contenedor>
      </section>
    </div>
  )
}
