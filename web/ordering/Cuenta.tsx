import { ArrowLeft, type LucideIcon, MapPin, RotateCcw, Zap } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { Link, useNavigate } from 'react-router'
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { FormularioEntrar } from '@/ordering/cuenta/FormularioEntrar.tsx'
import { FormularioRegistro } from '@/ordering/cuenta/FormularioRegistro.tsx'
import { useRegreso } from '@/ordering/cuenta/useRegreso.ts'
import { IlustracionCubiertos } from '@/site/ilustraciones/IlustracionCubiertos.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

interface CuentaProps {
  readonly mode: 'login' | 'register'
}

/** Where the restaurant's customers sign in, or make their account. */
export default function Cuenta({ mode }: CuentaProps) {
  const { user } = useAuth()
  const { destino, conRegreso } = useRegreso()
  const navegar = useNavigate()
  const seguir = useEffectEvent(() => void navegar(destino, { replace: true }))
  const dentro = user !== null
  const [yaEstaba] = useState(dentro)
  useEffect(() => {
    // Once: this page is still drawn while the next one appears, whose address names no way back.
    if (dentro) seguir()
  }, [dentro])
  const nueva = mode === 'register'
  useTitulo(nueva ? 'Crea tu cuenta' : 'Inicia sesión')
  if (dentro && yaEstaba) return <PaginaCargando />
  return (
    <div className="sitio grid self-stretch lg:grid-cols-2">
      <Bienvenida nueva={nueva} />
      <div className="mx-auto grid w-full max-w-md content-center gap-7 px-5 py-10 sm:px-8">
        <header>
          <IlustracionCubiertos className="mb-4 size-12 text-enfasis" />
          <h1 className="sitio-h text-3xl">{nueva ? 'Crea tu cuenta' : 'Inicia sesión'}</h1>
          <p className="sitio-texto mt-1">
            {nueva ? 'Toma menos de un minuto.' : 'Accede para ordenar más rápido.'}
          </p>
        </header>
        {nueva ? <FormularioRegistro /> : <FormularioEntrar />}
        <p className="text-center text-sm text-muted-foreground">
          {nueva ? '¿Ya tienes cuenta? ' : '¿No tienes cuenta? '}
          <Link
            to={conRegreso(nueva ? '/entrar' : '/registro')}
            className="inline-flex min-h-11 items-center font-semibold text-enfasis underline-offset-4 hover:underline"
          >
            {nueva ? 'Inicia sesión' : 'Regístrate'}
          </Link>
        </p>
      </div>
    </div>
  )
}

const VENTAJAS: readonly (readonly [LucideIcon, string, string])[] = [
  [Zap, 'Ordena en segundos', 'Tus datos guardados, sin volver a escribirlos.'],
  [RotateCcw, 'Repite tus favoritos', 'Tu historial listo para volver a pedir.'],
  [MapPin, 'Tus direcciones', 'Guarda casa y oficina para entregas rápidas.'],
]

function Bienvenida({ nueva }: { readonly nueva: boolean }) {
  const restaurante = nombreEmpresa()
  return (
    <aside className="sitio-promocion hidden flex-col justify-between gap-12 p-12 lg:flex xl:p-16">
      <Link to="/" className="inline-flex min-h-11 items-center gap-2 self-start font-medium hover:underline">
        <ArrowLeft aria-hidden className="size-4" />
        Volver al inicio
      </Link>
      <div className="max-w-lg">
        <h2 className="sitio-h sitio-h-seccion">
          {nueva ? `Únete a ${restaurante}` : `Qué gusto verte en ${restaurante}`}
        </h2>
        <p className="sitio-texto mt-4 text-lg text-pretty">
          Tu antojo favorito, a un toque de distancia. Crea tu cuenta y pide más rápido.
        </p>
        <ul className="mt-10 grid gap-6">
          {VENTAJAS.map(([Icono, titulo, texto]) => (
            <li key={titulo} className="flex gap-4">
              <span className="grid size-11 shrink-0 place-items-center rounded-xl bg-current/15">
                <Icono aria-hidden className="size-5" />
              </span>
              <div>
                <h3 className="font-semibold">{titulo}</h3>
                <p className="sitio-texto">{texto}</p>
              </div>
            </li>
          ))}
        </ul>
      </div>
      <p className="text-sm">
        © {new Date().getFullYear()} {restaurante}
      </p>
    </aside>
  )
}
