import { UtensilsCrossed } from 'lucide-react'
import { type CSSProperties, useDeferredValue } from 'react'
import { useCart } from '@/site/carrito/useCart.ts'
import { LecturaFallida } from '@/site/marco/LecturaFallida.tsx'
import { asentarEnCalma } from '@/site/menu/asentarEnCalma.ts'
import { BarraCategorias } from '@/site/menu/BarraCategorias.tsx'
import { BloquePromoDelDia } from '@/site/menu/BloquePromoDelDia.tsx'
import { CarruselBanners } from '@/site/menu/CarruselBanners.tsx'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { TarjetaPlatillo } from '@/site/menu/TarjetaPlatillo.tsx'
import { idDeBloque, useCategoriaALaVista } from '@/site/menu/useCategoriaALaVista.ts'
import { useMenuPublico } from '@/site/menu/useMenuPublico.ts'
import { insigniasDe } from '@/site/promociones/regalosDeHoy.ts'
import { useRegalosDeHoy } from '@/site/promociones/useRegalosDeHoy.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'

const LUGARES_DE_ESPERA = 8
/** Dishes that a slow phone lays out without keeping a finger waiting. */
const DE_UNA_VEZ = 28

/** As many parts as that takes, all of one size: even, since dishes may stand in two columns. */
function enPartes(platillos: readonly ProductoPublico[]): (readonly ProductoPublico[])[] {
  const partes = Math.ceil(platillos.length / DE_UNA_VEZ)
  const cabe = 2 * Math.ceil(platillos.length / partes / 2)
  return Array.from({ length: partes }, (_, parte) => platillos.slice(parte * cabe, (parte + 1) * cabe))
}

/** The whole menu, from which the visitor orders. */
export default function PaginaMenu() {
  useSeo(seoDePagina('/menu'))
  const { data, isError, refetch } = useMenuPublico()
  // A thousand dishes that arrive at once would keep a phone from hearing its reader for a second.
  const menu = useDeferredValue(data)
  const regalos = useRegalosDeHoy()
  const [promo] = regalos
  const insignias = insigniasDe(regalos)
  const { add } = useCart()
  const { activa, irA } = useCategoriaALaVista(menu)
  const platillos = menu?.flatMap(({ products }) => products) ?? []
  const deLaGuia = platillos.find(({ proteins }) => proteins) ?? platillos[0]

  return (
    <div className="sitio min-h-dvh">
      <div className="sitio-banda-alt">
        <div className="mx-auto max-w-6xl">
          <CarruselBanners />
        </div>
      </div>
      {platillos.length > 0 && <BarraCategorias categorias={menu ?? []} activa={activa} onElegir={irA} />}
      <Contenedor className="pb-12">
        {menu && promo && <BloquePromoDelDia promo={promo} onAdd={add} insignias={insignias} />}
        {!menu && !isError && (
          <div aria-busy className="mt-8 grid gap-3 lg:grid-cols-2 lg:gap-4">
            {Array.from({ length: LUGARES_DE_ESPERA }, (_, lugar) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: empty places have no other name.
              <div key={lugar} className="sitio-espera sitio-r h-36" />
            ))}
          </div>
        )}
        {isError && !menu && <LecturaFallida titulo="No pudimos cargar el menú" onReintentar={refetch} />}
        {menu && platillos.length === 0 && (
          <div className="py-20 text-center">
            <UtensilsCrossed aria-hidden className="mx-auto size-12 text-enfasis" />
            <h2 className="sitio-h mt-5 text-2xl">Menú en preparación</h2>
            <p className="sitio-texto mt-2">Estamos cargando nuestros platillos. Vuelve muy pronto.</p>
          </div>
        )}
        {menu?.map(({ id, name, products }) => (
          <section key={id} id={idDeBloque(id)} className="scroll-mt-[calc(var(--alto)+--spacing(18))] pt-10">
            <h2 className="sitio-h text-2xl">{name}</h2>
            {enPartes(products).map((platillos) => (
              <ul
                key={platillos[0]?.id}
                ref={asentarEnCalma}
                // Contained for good: the browser would go through all dishes again for each part that is laid out.
                style={
                  {
                    contentVisibility: 'auto',
                    // The cards of some themes throw their shadow out of the list.
                    overflowClipMargin: '2rem',
                    '--platillos': platillos.length,
                  } as CSSProperties
                }
                className="mt-4 grid gap-3 supports-[overflow-clip-margin:1px]:contain-content [ul+&]:mt-3 [contain-intrinsic-height:auto_calc(var(--platillos)*10.4rem)] lg:grid-cols-2 lg:gap-4 lg:[ul+&]:mt-4 lg:[contain-intrinsic-height:auto_calc(var(--platillos)*5.3rem)]"
              >
                {platillos.map((platillo) => (
                  <li key={platillo.id}>
                    <TarjetaPlatillo
                      product={platillo}
                      onAdd={add}
                      promoBadge={insignias.get(platillo.id)}
                      guia={platillo === deLaGuia}
                    />
                  </li>
                ))}
              </ul>
            ))}
          </section>
        ))}
      </Contenedor>
    </div>
  )
}
