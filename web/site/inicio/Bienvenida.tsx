/*
 * Renders the opening section of the home page: a photo, a greeting, a heading, a line of text,
 * links and a short row of advantages. Each text is the restaurant's own where textoDe finds one
 * in hero, and otherwise a default made from the city, the company's name or the ways to order.
 * The photo is borrowed from the recommended dishes. What the company offers decides on the link
 * to the promotions and on the advantages shown.
 */
import { Bike, Clock, Store } from 'lucide-react'
import { Link } from 'react-router'
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { useDestacados } from '@/site/menu/useDestacados.ts'
import { comoSePide } from '@/site/pedidos/comoSePide.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/**
 * An entry with a modo is shown only if seOfrece confirms it, and one with null is shown in any
 * case. A restaurant that offers pickup but no delivery gets the second and the third.
 */
const VENTAJAS = [
  { Glifo: Bike, texto: 'A domicilio', modo: 'domicilio' },
  { Glifo: Store, texto: 'Recoge en sucursal', modo: 'recoger' },
  { Glifo: Clock, texto: 'Preparado al momento', modo: null },
] as const

interface BienvenidaProps extends Pick<ContenidoEmpresa, 'hero'> {
  /**
   * An empty string stands for an unknown city; the default greeting is then 'Bienvenido' alone,
   * not 'Bienvenido en' with nothing after it.
   */
  readonly ciudad: string
}

/** The first that a visitor sees, with the house's first favourite beside it. */
export function Bienvenida({ hero, ciudad }: BienvenidaProps) {
  // While the dishes are not there the list is empty, so the section stands at once with its texts
  // and the photo joins it later.
  const { data: platillos = [] } = useDestacados(6)
  // The first dish that has a photo, which need not be the first dish: of null, 'a.jpg' and
  // 'b.jpg' it takes 'a.jpg'. With no photo at all, foto is falsy and its frame is left out.
  const foto = platillos.find(({ image_url }) => image_url)?.image_url
  return (
    <section
      data-sitio-tono="claro"
      className="sitio-bienvenida relative isolate flex min-h-[78svh] items-end overflow-hidden md:min-h-[86svh] md:items-center"
    >
      {foto && (
        <div className="sitio-bienvenida-foto">
          <Foto url={foto} medida={1024} className="size-full object-cover" repuesto={null} />
        </div>
      )}
      <Contenedor className="grid py-12 md:grid-cols-2 md:py-16">
        <div className="sitio-aparece sitio-sombra md:col-start-2 md:text-right">
          <p className="sitio-kicker mb-4">
            {textoDe(hero?.kicker) ?? (ciudad ? `Bienvenido en ${ciudad}` : 'Bienvenido')}
          </p>
          <h1 className="sitio-h sitio-h-hero wrap-anywhere">{textoDe(hero?.title) ?? nombreEmpresa()}</h1>
          <p className="sitio-texto mt-5 text-lg text-pretty">
            {textoDe(hero?.subtitle) ??
              `${conMayuscula(comoSePide('pide en línea en un par de toques: a domicilio, para recoger o ven a visitarnos'))}.`}
          </p>
          <p className="mt-8 flex flex-wrap gap-3 md:justify-end">
            <Link to="/menu" className="sitio-btn sitio-btn-primario">
              Ver el menú
            </Link>
            {seOfrece('promociones') && (
              <Link to="/promociones" className="sitio-btn sitio-btn-claro">
                Promociones
              </Link>
            )}
          </p>
          <ul className="sitio-texto mt-8 flex flex-wrap gap-x-6 gap-y-2 text-sm md:justify-end">
            {VENTAJAS.filter(({ modo }) => !modo || seOfrece(modo)).map(({ Glifo, texto }) => (
              <li key={texto} className="flex items-center gap-2">
                <Glifo className="size-4" aria-hidden /> {texto}
              </li>
            ))}
          </ul>
        </div>
      </Contenedor>
    </section>
  )
}
