import { Cake, CalendarHeart, Crown, Gift, type LucideIcon, Sparkles, Store, Undo2 } from 'lucide-react'
import { Link } from 'react-router'
import { monedaEnPalabras } from '@/core/dinero/monedaEnPalabras.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { condicionesDelClub, ventajasDelClub } from '@/ordering/club/textosDelClub.ts'
import { useReglasClub } from '@/ordering/club/useReglasClub.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'

const ICONOS: Readonly<Record<keyof ReturnType<typeof ventajasDelClub>, LucideIcon>> = {
  base: Undo2,
  dias: CalendarHeart,
  bono: Gift,
  oro: Crown,
  cumple: Cake,
  uso: Store,
}

/** Explains the restaurant's loyalty club, and invites to it, also before it opens. */
export default function Club() {
  useSeo(seoDePagina('/club'))
  const { user } = useAuth()
  const reglas = useReglasClub()
  const nombre = nombreClubLealtad()
  const ventajas = ventajasDelClub(reglas)
  return (
    <div className="sitio self-start">
      <header data-sitio-tono="claro" className="sitio-bienvenida px-5 py-16 text-center sm:py-24">
        <p className="inline-flex items-center gap-2 rounded-full border border-white/50 px-3.5 py-1.5 text-sm font-semibold">
          <Sparkles aria-hidden className="size-4" />
          Gratis para todos
        </p>
        <h1 className="sitio-h sitio-h-hero mt-6">{nombre}</h1>
        <p className="sitio-texto mx-auto mt-4 max-w-xl text-lg text-pretty">
          Cada pedido te regresa dinero para el siguiente. Sin puntos raros: saldo en {monedaEnPalabras()}.
        </p>
        <div className="mt-9 flex flex-wrap justify-center gap-3">
          <Link
            to={user ? '/mi-cuenta' : '/registro?next=/mi-cuenta'}
            className="sitio-btn sitio-btn-primario"
          >
            {user ? 'Ver mi tarjeta' : 'Unirme gratis'}
          </Link>
          <Link to="/menu" className="sitio-btn sitio-btn-claro">
            Ver el menú
          </Link>
        </div>
      </header>
      <Contenedor className="py-10 sm:py-16">
        {!seOfrece('club') && (
          <p className="sitio-tarjeta mb-10 p-5 text-center text-lg text-pretty">
            {nombre} abre muy pronto. Crea tu cuenta para ser de los primeros.
          </p>
        )}
        <ul className="grid gap-4 sm:grid-cols-2 lg:grid-cols-3 lg:gap-6">
          {Object.entries(ICONOS).map(([clave, Icono]) => {
            const ventaja = ventajas[clave as keyof typeof ventajas]
            if (!ventaja) return null
            const [titulo, texto] = ventaja
            return (
              <li key={clave} className="sitio-tarjeta p-5 sm:p-6">
                <span className="sitio-icono">
                  <Icono aria-hidden />
                </span>
                <h2 className="sitio-h mt-4 text-xl">{titulo}</h2>
                <p className="sitio-texto mt-2 text-pretty">{texto}</p>
              </li>
            )
          })}
        </ul>
        <section className="mx-auto mt-14 max-w-3xl sm:mt-20">
          <h2 className="sitio-h text-2xl">Condiciones</h2>
          <ul className="sitio-texto mt-5 grid list-disc gap-2.5 pl-5 marker:text-enfasis">
            {condicionesDelClub(reglas).map((condicion) => (
              <li key={condicion} className="text-pretty">
                {condicion}
              </li>
            ))}
          </ul>
        </section>
      </Contenedor>
    </div>
  )
}
