import { useEffect, useLayoutEffect, useMemo, useState } from 'react'
import { Link, Navigate, useNavigate } from 'react-router'
import { esSitioPlataforma } from '@/core/dominio/esSitioPlataforma.ts'
import { LineaDerechos } from '@/core/empresa/LineaDerechos.tsx'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { useEsperaDeMarca } from '@/core/empresa/useEsperaDeMarca.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { CuentaSinAcceso } from '@/core/sesion/CuentaSinAcceso.tsx'
import { coloresDeMesa, MESA_DE_LA_PLATAFORMA } from '@/core/sesion/entrada/coloresDeMesa.ts'
import { FormularioEntrada } from '@/core/sesion/entrada/FormularioEntrada.tsx'
import { Mesa } from '@/core/sesion/entrada/Mesa.tsx'
import { PanelDeMarca } from '@/core/sesion/entrada/PanelDeMarca.tsx'
import { esPantalla } from '@/core/sesion/esPantalla.ts'
import { rutaInicioPorRol } from '@/core/sesion/rutaInicioPorRol.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useEsPlataforma } from '@/core/sesion/useEsPlataforma.ts'
import { quitarPrimeraVista } from '@/core/sitio/quitarPrimeraVista.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** The staff's front door. Whoever is signed in already goes straight to work. */
export default function Login() {
  useTitulo('Entrar')
  useLayoutEffect(quitarPrimeraVista, [])
  const { user, role, loading, roleLoading, sinConfirmar } = useAuth()
  const { company } = useTenant()
  const esPlataforma = useEsPlataforma()
  const espera = useEsperaDeMarca()
  const navigate = useNavigate()
  const [enviado, setEnviado] = useState(false)
  const colores = useMemo(
    () => (company ? coloresDeMesa(company.branding) : MESA_DE_LA_PLATAFORMA),
    [company],
  )

  useEffect(() => {
    if (!loading && user && role) navigate(rutaInicioPorRol(role))
  }, [loading, user, role, navigate])

  if (user && !esPantalla(user) && !role && !roleLoading && !sinConfirmar) {
    if (esPlataforma === null) return <PaginaCargando />
    return esPlataforma ? <Navigate to="/plataforma" replace /> : <CuentaSinAcceso />
  }
  // Whoever signed in before would see the form for a moment, and begin to type.
  if (user && (role || roleLoading) && !enviado) return <PaginaCargando />

  return (
    <div
      className={unirClases('grid min-h-dvh grid-cols-[minmax(0,1fr)] lg:grid-cols-[11fr_10fr]', espera)}
      style={{ background: colores.mesa }}
    >
      <PanelDeMarca colores={colores} />
      <div className="flex flex-col">
        <div className="-mb-6 h-[clamp(6rem,22dvh,12.5rem)] overflow-hidden lg:hidden">
          <Mesa colores={colores} className="ml-auto h-72" />
        </div>
        <div className="relative flex grow flex-col items-center justify-between gap-10 rounded-t-3xl bg-card px-6 pt-9 pb-6 lg:justify-center lg:rounded-none lg:py-10">
          <main onSubmit={() => setEnviado(true)} className="grid w-full max-w-[26rem] gap-8">
            <header>
              <LogoRestaurante className="h-10 w-auto" />
              <h1 className="mt-6 text-2xl font-semibold sm:text-[1.75rem]">Bienvenido de vuelta</h1>
              <p className="mt-2 text-muted-foreground">
                Entra al sistema de {company ? company.name : 'tu restaurante'}
              </p>
            </header>
            <FormularioEntrada />
            {/* Without a restaurant the server draws it for the platform's own address alone. */}
            {(globalThis.document ? esSitioPlataforma() : !company) && <SinRestaurante />}
          </main>
          <LineaDerechos enOscuro={false} className="text-muted-foreground lg:hidden" />
        </div>
      </div>
    </div>
  )
}

function SinRestaurante() {
  const enlace =
    'inline-flex min-h-11 items-center font-medium text-enfasis underline-offset-4 hover:underline'
  return (
    <div className="-mt-2 grid justify-items-center text-sm text-muted-foreground">
      <p>
        ¿Tu restaurante aún no usa Tavrix?{' '}
        <Link to="/registro" className={enlace}>
          Regístralo
        </Link>
      </p>
      <Link to="/" className={enlace}>
        Volver al sitio
      </Link>
    </div>
  )
}
