/*
 * Explains selling without a connection: the promise on one side, and on the other what still
 * works, with its limits in smaller type below.
 */
import { WifiOff } from 'lucide-react'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { VENTA_SIN_INTERNET } from '@/platform/marketing/contenido/preguntasPlataforma.ts'
import { ListaPalomeada } from '@/platform/marketing/inicio/ListaPalomeada.tsx'

/**
 * The list and the limits come from the copy that also feeds the questions. Editing `limites`
 * therefore changes the answer about working offline too, while `puede` appears only here. No
 * columns are passed to the list, so it stays in one column at any width.
 */
export function SeccionSinInternet() {
  return (
    <section id="sin-internet" className="sobre-oscuro scroll-mt-18 bg-noche text-white">
      <div className="mx-auto grid max-w-7xl items-center gap-12 px-5 py-20 sm:px-8 lg:grid-cols-[1.15fr_1fr] lg:gap-20 lg:py-32">
        <AparecerAlDesplazar>
          <WifiOff aria-hidden className="size-14 text-brasa" strokeWidth={1.75} />
          <h2 className="rotulo-grande mt-7">¿Se fue el internet? Sigue cobrando</h2>
          <p className="mt-7 max-w-[54ch] text-lg text-white/75 leading-relaxed">
            En la app Tavrix Caja para Windows y en el navegador, tu caja sigue vendiendo cuando se cae la
            conexión. Lo que registras se guarda en el equipo y se sube solo cuando vuelve el internet.
          </p>
        </AparecerAlDesplazar>
        <AparecerAlDesplazar delay={120} className="rounded-3xl bg-marino p-7 sm:p-9">
          <ListaPalomeada puntos={VENTA_SIN_INTERNET.puede} className="text-lg" />
          <p className="mt-7 border-white/20 border-t pt-6 text-sm text-white/75 leading-relaxed">
            {VENTA_SIN_INTERNET.limites}
          </p>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}
