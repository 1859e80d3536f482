import { Suspense, useDeferredValue, useEffect, useLayoutEffect, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { esPantalla } from '@/core/sesion/esPantalla.ts'
import { ContextoSesion, useAuth } from '@/core/sesion/useAuth.ts'
import { hayPrimeraVista, paginaServida } from '@/core/sitio/paginaServida.ts'
import { quitarPrimeraVista } from '@/core/sitio/quitarPrimeraVista.ts'
import { useAnaliticaPaginas } from '@/site/analitica/useAnaliticaPaginas.ts'
import { ANCLA_CARRITO } from '@/site/carrito/anclaCarrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { RegistroPushCliente } from '@/site/cliente/RegistroPushCliente.tsx'
import { BarraCarrito } from '@/site/marco/BarraCarrito.tsx'
import { LimiteErrorPagina } from '@/site/marco/LimiteErrorPagina.tsx'
import { MarcoSitio } from '@/site/marco/MarcoSitio.tsx'
import { TransicionRutas } from '@/site/marco/TransicionRutas.tsx'
import { useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { useTemaDelSitio } from '@/site/useTemaDelSitio.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

const HojaCarrito = cargaPerezosa(() => import('@/site/marco/HojaCarrito.tsx'))

interface ConsumerLayoutProps {
  /** Has the checkout's code on its way before it is asked for: on a slow line that takes seconds. */
  readonly precargarPedido: () => void
}

/** The frame of the restaurant's public site. */
export function ConsumerLayout({ precargarPedido }: ConsumerLayoutProps) {
  const { oscuro, listo } = useTemaDelSitio()
  const faltaCarta = paginaServida()?.soloPrincipio === true && hayPrimeraVista()
  useAnaliticaPaginas()
  const sesion = useAuth()
  return (
    // A kitchen's screen in another window is nobody who orders here.
    <ContextoSesion value={esPantalla(sesion.user) ? { ...sesion, user: null, session: null } : sesion}>
      {!listo && (
        <div className="fixed inset-0">
          <PaginaCargando />
        </div>
      )}
      <MarcoSitio oscuro={oscuro} className={listo ? undefined : 'invisible'}>
        <TransicionRutas>{listo && (faltaCarta ? <TrasLaCarta /> : <SinPrimeraVista />)}</TransicionRutas>
      </MarcoSitio>
      <RegistroPushCliente />
      <BarraCarrito />
      <Carrito precargarPedido={precargarPedido} />
    </ContextoSesion>
  )
}

/** Drawn together with the page itself, whose code may arrive after that of the frame. */
function SinPrimeraVista() {
  useLayoutEffect(quitarPrimeraVista, [])
  return null
}

/** Dishes that somebody is reading must not go away while the whole menu is asked for. */
function TrasLaCarta() {
  // It is drawn in calm, as this is.
  const isPending = useDeferredValue(useCartaDelSitio(nada).isPending)
  return isPending ? null : <SinPrimeraVista />
}

const nada = () => null

/** The cart's code comes with the first dish that somebody looks at, so that it is there for the first one added. */
function Carrito({ precargarPedido }: ConsumerLayoutProps) {
  const { open, count, setOpen } = useCart()
  const { pathname, search, hash } = useLocation()
  const ir = useNavigate()
  const [pedida, setPedida] = useState(false)
  useEffect(() => {
    if (hash !== ANCLA_CARRITO) return
    setOpen(true)
    ir({ pathname, search }, { replace: true })
  }, [hash, pathname, search, ir, setOpen])
  if (open && !pedida) setPedida(true)
  const cerca = count > 0 || pathname.startsWith('/producto/')
  useEffect(() => {
    if (cerca) HojaCarrito.precargar()
  }, [cerca])
  const porPedir = open && count > 0
  useEffect(() => {
    if (porPedir) precargarPedido()
  }, [porPedir, precargarPedido])
  return (
    pedida && (
      <LimiteErrorPagina
        titulo="No pudimos abrir tu pedido"
        className="fixed inset-x-4 bottom-40 z-40 mx-auto max-w-sm rounded-xl border bg-background shadow-lg"
      >
        <Suspense>
          <HojaCarrito />
        </Suspense>
      </LimiteErrorPagina>
    )
  )
}
