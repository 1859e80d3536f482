/*
 * Hands the section's title to ResenasGoogle; 'empty:hidden' removes the padding when that
 * component renders nothing.
 */
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { ResenasGoogle } from '@/site/resenas/ResenasGoogle.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'

export function SeccionResenas({ datos }: Pick<SeccionProps, 'datos'>) {
  return (
    <section className="pt-16 empty:hidden sm:pt-20">
      <ResenasGoogle titulo={textoDe(datos.titulo)} />
    </section>
  )
}
