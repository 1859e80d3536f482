import { LoaderCircle } from 'lucide-react'
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { ConexionDispositivo, type EstadoDispositivo } from '@/kitchen/dispositivo/ConexionDispositivo.ts'
import { FormularioDispositivo } from '@/kitchen/dispositivo/FormularioDispositivo.tsx'

/** Lets whoever is signed in through; a tablet that nobody signs in to shows its kitchen's code instead. */
export function PuertaDispositivoCocina({ children }: { readonly children: ReactNode }) {
  const { user, loading } = useAuth()
  const { company } = useTenant()
  const companyId = company?.id ?? null
  const userId = user?.id
  const [conexion] = useState(() => new ConexionDispositivo())
  const estado = useSyncExternalStore(conexion.suscribir, conexion.leer)

  useEffect(() => {
    if (userId) conexion.descansar()
    else if (!loading) conexion.buscar(companyId)
  }, [conexion, loading, userId, companyId])
  useEffect(() => conexion.descansar, [conexion])
  useEffect(() => {
    document.addEventListener('visibilitychange', conexion.apurar)
    const dejarLaRed = alVolverLaRed(conexion.apurar)
    return () => {
      document.removeEventListener('visibilitychange', conexion.apurar)
      dejarLaRed()
    }
  }, [conexion])

  if (user) return children
  if (loading || estado.automatica) return <Conectando reintento={estado.reintento} />
  if (companyId) {
    return (
      <FormularioDispositivo
        company={companyId}
        conectando={estado.conectando}
        error={estado.error}
        conectar={conexion.conectar}
      />
    )
  }
  return <SinRestaurante />
}

function Conectando({ reintento }: Pick<EstadoDispositivo, 'reintento'>) {
  return (
    <main
      role="status"
      className="grid min-h-dvh place-content-center justify-items-center gap-4 p-6 text-center text-lg"
    >
      <LoaderCircle aria-hidden className="size-10 animate-spin text-muted-foreground" />
      <p className="font-semibold">Conectando la cocina…</p>
      {reintento && <AvisoReintento {...reintento} />}
    </main>
  )
}

function AvisoReintento({ en, mensaje }: NonNullable<EstadoDispositivo['reintento']>) {
  const segundos = Math.max(0, Math.ceil((en - useAhora(1_000, Date.now)) / 1_000))
  return (
    <p className="rounded-full bg-muted px-4 py-1.5 text-base text-muted-foreground tabular-nums">
      {mensaje?.replace(/\.$/, '') ?? 'Sin conexión'}, reintentando{segundos > 0 ? ` en ${segundos} s` : '…'}
    </p>
  )
}

function SinRestaurante() {
  return (
    <main className="grid min-h-dvh place-content-center p-6 text-center text-lg">
      <p className="max-w-lg text-balance">
        Abre la pantalla de cocina desde la dirección de tu restaurante (por ejemplo{' '}
        <b className="break-all">{urlRestaurante('tu-restaurante').replace(/^https?:\/\//, '')}/pos/cocina</b>
        ) o inicia sesión en el POS.
      </p>
    </main>
  )
}
