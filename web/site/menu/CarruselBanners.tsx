import { ChevronLeft, ChevronRight, Pause, Play } from 'lucide-react'
import { type TouchEvent, useEffect, useRef, useState } from 'react'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { enlaceSeguro } from '@/core/enlaces/enlaceSeguro.ts'
import { alFallarImagen } from '@/core/imagenes/alFallarImagen.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { urlImagenOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'
import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { unirClases } from '@/ui/unirClases.ts'

type Banner = CartaDelSitio['banners'][number]

const TURNO_MS = 5_000
const SALIDA_MS = 200
const DESLIZ_MINIMO = 40
const banners = (carta: CartaDelSitio) => carta.banners

/** What the restaurant wants to be seen before its menu. */
export function CarruselBanners() {
  const { data = [], isLoading } = useCartaDelSitio(banners)
  const modos = [
    ...(seOfrece('domicilio') ? ['pedir a domicilio'] : []),
    ...(seOfrece('recoger') ? ['pasar a recoger'] : []),
  ]
  if (isLoading) return <div className={`${MARCO} sitio-espera`} aria-busy />
  if (data.length === 0) {
    return (
      <div className="px-5 py-10 text-center">
        <h1 className="sitio-h sitio-h-seccion">Nuestro menú</h1>
        <p className="sitio-texto mt-3 text-lg text-pretty">
          Recién preparado, para {modos.join(' o ') || 'ti'}.
        </p>
      </div>
    )
  }
  return (
    <div data-tour="promos">
      <h1 className="sr-only">Nuestro menú</h1>
      <Carrusel banners={data} />
    </div>
  )
}

function Carrusel({ banners }: { readonly banners: readonly Banner[] }) {
  const [indice, setIndice] = useState(0)
  const [mostrado, setMostrado] = useState(0)
  const cuantos = banners.length
  const varios = cuantos > 1
  const toque = useRef<number | null>(null)
  const mover = (pasos: number) => setIndice((actual) => (actual + pasos + cuantos) % cuantos)

  const [gira, setGira] = useState(true)
  const [conTeclado, setConTeclado] = useState(false)
  useEffect(() => {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) setGira(false)
  }, [])

  // Each move, also one by hand, begins the wait anew. Nothing changes under whoever reaches it by keys.
  useEffect(() => {
    if (cuantos < 2 || !gira || conTeclado) return
    const reloj = setTimeout(() => setIndice((indice + 1) % cuantos), TURNO_MS)
    return () => clearTimeout(reloj)
  }, [indice, cuantos, gira, conTeclado])
  useEffect(() => {
    if (indice === mostrado) return
    const reloj = setTimeout(() => setMostrado(indice), SALIDA_MS)
    return () => clearTimeout(reloj)
  }, [indice, mostrado])

  function alSoltar({ changedTouches }: TouchEvent): void {
    const recorrido = (changedTouches[0]?.clientX ?? 0) - (toque.current ?? 0)
    if (varios && toque.current !== null && Math.abs(recorrido) > DESLIZ_MINIMO) mover(recorrido < 0 ? 1 : -1)
    toque.current = null
  }

  const banner = banners[Math.min(mostrado, cuantos - 1)]
  if (!banner) return null
  return (
    <section
      aria-label="Promociones y novedades"
      className={`${MARCO} group relative bg-foreground/5`}
      onTouchStart={({ touches }) => {
        toque.current = touches[0]?.clientX ?? null
      }}
      onTouchEnd={alSoltar}
      onFocus={({ target }) => setConTeclado(target.matches(':focus-visible'))}
      onBlur={() => setConTeclado(false)}
    >
      <Imagen
        key={banner.id}
        banner={banner}
        className={unirClases(
          'transition-opacity duration-200',
          indice !== mostrado && 'opacity-0',
          // The first one is there with the page.
          (indice !== 0 || mostrado !== 0) && 'animate-[sitio-acercar_0.6s_cubic-bezier(0.22,1,0.36,1)]',
        )}
      />
      {varios && (
        <>
          <button
            type="button"
            aria-label={gira ? 'Detener las imágenes' : 'Pasar las imágenes solas'}
            onClick={() => setGira(!gira)}
            className="absolute right-0 bottom-0 z-10 grid size-11 place-items-center text-white drop-shadow-[0_0_3px_rgb(0_0_0/0.7)] [&_svg]:size-4.5"
          >
            {gira ? <Pause aria-hidden /> : <Play aria-hidden />}
          </button>
          <button
            type="button"
            aria-label="Imagen anterior"
            onClick={() => mover(-1)}
            className={`${FLECHA} left-3`}
          >
            <ChevronLeft aria-hidden />
          </button>
          <button
            type="button"
            aria-label="Imagen siguiente"
            onClick={() => mover(1)}
            className={`${FLECHA} right-3`}
          >
            <ChevronRight aria-hidden />
          </button>
          <div className="absolute inset-x-0 bottom-0 flex justify-center">
            {banners.map(({ id }, lugar) => (
              <button
                key={id}
                type="button"
                aria-label={`Ver imagen ${lugar + 1}`}
                aria-current={lugar === indice}
                onClick={() => setIndice(lugar)}
                className="group/punto grid h-8 min-w-6 place-items-center px-1"
              >
                <span className="h-2 w-2 rounded-full bg-white/70 shadow-sm transition-[width] group-aria-[current=true]/punto:w-6 group-aria-[current=true]/punto:bg-white" />
              </button>
            ))}
          </div>
        </>
      )}
    </section>
  )
}

function Imagen({ banner, className }: { readonly banner: Banner; readonly className: string }) {
  const { company } = useTenant()
  const { image_url, title, link_url } = banner
  const destino = enlaceSeguro(link_url, { relativas: true })
  const contenido = (
    <>
      <img
        src={urlImagenOptimizada(image_url, 160)}
        alt=""
        aria-hidden
        loading="lazy"
        className="absolute inset-0 hidden size-full scale-125 object-cover opacity-40 blur-2xl sm:block"
      />
      <img
        srcSet={ANCHOS.map((ancho) => `${urlImagenOptimizada(image_url, ancho)} ${ancho}w`).join(', ')}
        sizes="(min-width: 72rem) 72rem, 100vw"
        src={urlImagenOptimizada(image_url, 1024)}
        alt={title || `Promoción ${company?.name ?? ''}`.trim()}
        fetchPriority="high"
        onError={(evento) => {
          // Without the transformations there is the original.
          evento.currentTarget.removeAttribute('srcset')
          alFallarImagen(urlArchivo(image_url), () => {})(evento)
        }}
        className="absolute inset-0 size-full object-cover sm:object-contain"
      />
      {title && (
        <span
          aria-hidden
          className="absolute inset-x-0 bottom-0 bg-linear-to-t from-black/80 to-transparent px-5 pt-14 pb-9 text-white"
        >
          <span className="sitio-h sitio-sombra block text-xl sm:text-2xl">{title}</span>
        </span>
      )}
    </>
  )
  const clases = unirClases('absolute inset-0 block', className)
  return destino ? (
    <a href={destino} className={clases}>
      {contenido}
    </a>
  ) : (
    <div className={clases}>{contenido}</div>
  )
}

const ANCHOS = [640, 1024, 1600]
const MARCO =
  'aspect-3/2 w-full overflow-hidden sm:mx-auto sm:aspect-21/9 sm:max-w-[max(40rem,calc(45dvh*21/9))]'
const FLECHA =
  'absolute top-1/2 hidden size-11 -translate-y-1/2 place-items-center rounded-full bg-black/45 text-white hover:bg-black/65 sm:grid'
