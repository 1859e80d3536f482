import { ArrowLeft, CircleCheck, MailCheck } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Link, useNavigate, useSearchParams } from 'react-router'
import { esSitioPlataforma } from '@/core/dominio/esSitioPlataforma.ts'
import { cambiarLlegada, llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { useEsperaDeMarca } from '@/core/empresa/useEsperaDeMarca.ts'
import { CrearClave } from '@/core/sesion/restablecer/CrearClave.tsx'
import { PedirEnlace } from '@/core/sesion/restablecer/PedirEnlace.tsx'
import { PreguntaDeEquipo } from '@/core/sesion/restablecer/PreguntaDeEquipo.tsx'
import { TituloDePaso } from '@/core/sesion/restablecer/TituloDePaso.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

type Paso =
  | { paso: 'pedir' | 'nueva' | 'lista' | 'libre' }
  | { paso: 'enviado'; correo: string }
  | { paso: 'equipo'; equipo: string }

/** Time to read that it worked. */
const DESPEDIDA_MS = 1_800

/** The link in a mail has signed the person in here, for a new password. */
function vienePorClave(): boolean {
  const llegada = llegadaPorEnlace()
  return llegada?.tipo === 'abierta' && llegada.paraClaveNueva
}

/** A new password for anybody who signs in by mail, staff (`?de=pos`) or customer. */
export default function Restablecer() {
  const delPersonal = useSearchParams()[0].get('de') === 'pos'
  const [estado, setEstado] = useState<Paso>({ paso: vienePorClave() ? 'nueva' : 'pedir' })
  const navigate = useNavigate()
  const espera = useEsperaDeMarca()
  /** A customer's link leads here where the restaurant's site is none that he has used before. */
  const fueraDelSitio = !delPersonal && esSitioPlataforma()

  useEffect(() => {
    if (estado.paso !== 'lista' || fueraDelSitio) return
    const salida = setTimeout(() => navigate(delPersonal ? '/pos' : '/', { replace: true }), DESPEDIDA_MS)
    return () => clearTimeout(salida)
  }, [estado.paso, fueraDelSitio, delPersonal, navigate])

  function pasarA(paso: 'lista' | 'pedir' | 'libre') {
    cambiarLlegada(null)
    setEstado({ paso })
  }

  function alGuardar() {
    const llegada = llegadaPorEnlace()
    const equipo = llegada?.tipo === 'abierta' ? llegada.equipo : null
    if (equipo) setEstado({ paso: 'equipo', equipo })
    else pasarA('lista')
  }

  return (
    <div
      className={unirClases(
        'flex min-h-dvh flex-col items-center gap-8 bg-background px-4 py-10 sm:justify-center',
        espera,
      )}
    >
      <LogoRestaurante className="h-10 w-auto" />
      <main className="w-full max-w-md">
        <Tarjeta className="grid gap-6 p-6 shadow-sm sm:p-8">
          {contenido()}
          {(estado.paso === 'pedir' || estado.paso === 'enviado' || estado.paso === 'nueva') &&
            !fueraDelSitio && (
              <Link
                to={delPersonal ? '/pos' : '/entrar'}
                className="-my-3 inline-flex min-h-11 items-center gap-2 justify-self-center text-sm font-medium text-muted-foreground hover:text-foreground"
              >
                <ArrowLeft className="size-4" aria-hidden />
                Volver a iniciar sesión
              </Link>
            )}
        </Tarjeta>
      </main>
    </div>
  )

  function contenido() {
    switch (estado.paso) {
      case 'pedir':
        return (
          <PedirEnlace
            delPersonal={delPersonal}
            alEnviar={(correo) => setEstado({ paso: 'enviado', correo })}
          />
        )
      case 'enviado':
        return (
          <TituloDePaso icono={MailCheck} titulo="Revisa tu correo">
            Si <strong className="font-medium wrap-anywhere text-foreground">{estado.correo}</strong> tiene
            una cuenta, en unos minutos llegará un enlace para crear tu contraseña nueva. Vale por una hora;
            revisa también la carpeta de spam.
          </TituloDePaso>
        )
      case 'nueva':
        return <CrearClave alGuardar={alGuardar} alPedirOtro={() => pasarA('pedir')} />
      case 'equipo':
        return (
          <PreguntaDeEquipo
            equipo={estado.equipo}
            alQuedarse={() => pasarA('lista')}
            alSalir={() => pasarA('libre')}
          />
        )
      case 'libre':
        return (
          <TituloDePaso icono={CircleCheck} titulo="Tu correo quedó libre">
            Ya puedes usarlo donde quieras pedir, o para abrir tu propio restaurante.
          </TituloDePaso>
        )
      case 'lista':
        return (
          <TituloDePaso icono={CircleCheck} titulo="Contraseña actualizada">
            {fueraDelSitio ? 'Ya puedes entrar con ella en el sitio del restaurante.' : 'Entrando…'}
          </TituloDePaso>
        )
    }
  }
}
