import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { ResenasGoogle } from '@/site/resenas/ResenasGoogle.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

export function SeccionResenas({ datos }: Pick<SeccionProps, 'datos'>) {
  return (
    // Hidden while there are no reviews in it, so that the page shows no gap.
    <section className="sitio-seccion empty:hidden">
      <ResenasGoogle titulo={textoDe(datos.titulo)} />
    </section>
  )
}
