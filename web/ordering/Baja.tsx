import { CircleCheck, LoaderCircle, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link, useSearchParams } from 'react-router'
import { useLectura } from '@/core/backend/useLectura.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

const INCOMPLETA = 'La liga está incompleta.'

/** Where the link in a promotion leads: opening it ends the promotions. */
export default function Baja() {
  const [parametros] = useSearchParams()
  const [c, t] = [parametros.get('c') ?? '', parametros.get('t') ?? '']
  const completa = c !== '' && t !== ''
  // Forgotten with the page: whoever takes promotions again and then comes back to the link would read an old answer.
  const { datos, falla, causa } = useLectura({
    clave: ['baja', c, t],
    leer: () => llamarApiPublica<{ nombre: string }>('baja', { method: 'POST', body: { c, t } }),
    activa: completa,
    insiste: false,
  })
  const motivo = esErrorDeRed(causa) ? '' : causa?.message
  const miCuenta = (
    <Link to="/mi-cuenta" className="font-medium underline underline-offset-4">
      Mi cuenta
    </Link>
  )

  if (datos) {
    return (
      <Vista icono={<CircleCheck />} titulo={datos.nombre ? `Listo, ${datos.nombre}` : 'Listo'}>
        <p>Ya no te mandaremos promociones. Los avisos de tus pedidos te seguirán llegando.</p>
        <p className="mt-3">Si cambias de opinión, actívalas en {miCuenta}.</p>
      </Vista>
    )
  }
  if (falla || !completa) {
    return (
      <Vista icono={<TriangleAlert />} titulo="No pudimos darte de baja">
        <p role="alert">
          {completa ? motivo || 'No se pudo procesar.' : INCOMPLETA} Entra a {miCuenta} y desactiva las
          promociones.
        </p>
      </Vista>
    )
  }
  return (
    <Contenedor angosto className="sitio grid place-items-center py-32">
      <LoaderCircle role="status" aria-label="Cargando" className="size-10 animate-spin" />
    </Contenedor>
  )
}

interface VistaProps {
  readonly icono: ReactNode
  readonly titulo: string
  readonly children: ReactNode
}

function Vista({ icono, titulo, children }: VistaProps) {
  useTitulo(titulo)
  return (
    <Contenedor angosto className="sitio py-20 text-center">
      <span aria-hidden className="mx-auto mb-5 grid justify-center [&_svg]:size-14 [&_svg]:stroke-[1.5]">
        {icono}
      </span>
      <h1 className="sitio-h sitio-h-seccion">{titulo}</h1>
      <div className="sitio-texto mx-auto mt-4 max-w-md text-lg text-pretty">{children}</div>
    </Contenedor>
  )
}
