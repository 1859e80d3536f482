import { ChevronRight, LogOut, type LucideIcon, MapPin, Receipt } from 'lucide-react'
import { Link, useNavigate } from 'react-router'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import { ClubTarjeta } from '@/ordering/club/ClubTarjeta.tsx'
import { PaginaDeCliente } from '@/ordering/cuenta/PaginaDeCliente.tsx'
import { FormaPreferida, RecibirPromociones } from '@/ordering/cuenta/PreferenciasDeCuenta.tsx'
import { TarjetaVerificarTelefono } from '@/ordering/cuenta/TarjetaVerificarTelefono.tsx'
import type { Cliente } from '@/site/cliente/Cliente.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

/** What the restaurant knows of the customer who has signed in, and what he may change. */
export default function MiCuenta() {
  return (
    <PaginaDeCliente
      titulo="Mi cuenta"
      sinSesion={
        <Link to="/registro" className="sitio-btn sitio-btn-contorno">
          Crear cuenta
        </Link>
      }
    >
      <DatosDeCuenta />
    </PaginaDeCliente>
  )
}

function DatosDeCuenta() {
  const { signOut } = useAuth()
  const { customer, club, loading, error, refresh } = useCustomer()
  const navegar = useNavigate()
  if (error) {
    return (
      <EstadoFallido
        titulo="No pudimos cargar tu cuenta. Revisa tu conexión."
        texto={null}
        onReintentar={refresh}
      />
    )
  }
  // Read again after a change, it stays: a code that is being told to the cashier would be gone.
  if (loading && !customer) return <Cargando>Cargando tu cuenta…</Cargando>
  return (
    <>
      <Perfil cliente={customer} />
      {customer?.phone && customer.telefono_verificado === false && customer.puede_verificar && (
        <TarjetaVerificarTelefono telefono={customer.phone} onListo={refresh} />
      )}
      {club?.activo && (
        <ClubTarjeta club={club} onCambio={refresh} sinCelular={!customer?.telefono_verificado} />
      )}
      <FormaPreferida preferida={customer?.preferred_payment ?? null} />
      <RecibirPromociones acepta={customer?.acepta_promos !== false} />
      <nav aria-label="Mi cuenta" className="sitio-tarjeta divide-y overflow-hidden">
        <Enlace to="/mis-pedidos" icono={Receipt} texto="Mis pedidos" />
        <Enlace to="/mis-direcciones" icono={MapPin} texto="Mis direcciones" />
      </nav>
      <Button
        variant="outline"
        size="lg"
        onClick={() => void signOut().then(() => navegar('/'))}
        className="justify-self-center"
      >
        <LogOut aria-hidden />
        Cerrar sesión
      </Button>
    </>
  )
}

function Perfil({ cliente }: { readonly cliente: Cliente | null }) {
  return (
    <section className="sitio-tarjeta flex items-center gap-4 p-5 sm:p-6">
      <span
        aria-hidden
        className="grid size-16 shrink-0 place-items-center rounded-full bg-primary text-2xl font-semibold text-primary-foreground"
      >
        {(cliente?.name?.trim() || 'C').charAt(0).toUpperCase()}
      </span>
      <div className="min-w-0 wrap-anywhere">
        <h2 className="sitio-h text-xl">{cliente?.name}</h2>
        <p className="text-muted-foreground">{cliente?.email}</p>
        {cliente?.phone && (
          <p className="text-muted-foreground tabular-nums">{formatearTelefono(cliente.phone)}</p>
        )}
      </div>
    </section>
  )
}

interface EnlaceProps {
  readonly to: string
  readonly icono: LucideIcon
  readonly texto: string
}

function Enlace({ to, icono: Icono, texto }: EnlaceProps) {
  return (
    <Link to={to} className="flex min-h-14 items-center gap-3 px-5 font-medium hover:bg-accent sm:px-6">
      <Icono aria-hidden className="size-5 text-enfasis" />
      <span className="grow">{texto}</span>
      <ChevronRight aria-hidden className="size-5 text-muted-foreground" />
    </Link>
  )
}
