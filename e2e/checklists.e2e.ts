/*
 * Follows checklists from assignment to completion, approval or rejection, over bad lines, slow
 * phones and pages that are out of date. abrirConPlantilla seeds a restaurant, a two-task template
 * and a cook, and tomarFotos supplies pictures through the file input. The tests break chosen
 * requests, by routes in the page or by the mode of abrirLinea, and then count the stored rows to
 * see that nothing was lost or doubled. A mode set on the line lasts until the next call of poner,
 * so it has to be put back to 'pasa' before a retry can succeed.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

/** The branch's zone: in its evening it is tomorrow already where the tests run. */
const timeZone = 'America/Mexico_City'
/**
 * The Swedish locale writes dates as year-month-day, the form used for due_date. Taking the day in
 * UTC instead would give tomorrow during the branch's evening.
 */
const hoy = () => new Intl.DateTimeFormat('sv-SE', { timeZone }).format(new Date())

/** A restaurant with one template, whose first task needs two photos. */
async function abrirConPlantilla({ conAprobacion = false, enVivo = false } = {}) {
  const restaurante = await abrirRestaurante()
  const { backend, empresa: company_id } = restaurante
  const { data: area } = await backend
    .from('checklist_areas')
    .insert({ company_id, name: 'Cocina' })
    .select('id')
    .single()
    .throwOnError()
  const { data: plantilla } = await backend
    .from('checklist_templates')
    .insert({
      company_id,
      area_id: area.id,
      name: 'Apertura de cocina',
      requires_supervisor_approval: conAprobacion,
    })
    .select('id')
    .single()
    .throwOnError()
  const tarea = { company_id, template_id: plantilla.id, photo_must_be_live: enVivo }
  // order_index puts the photo task first. The second needs no evidence, so it can be completed
  // without any photo although its min_photos is 1.
  await backend
    .from('checklist_tasks')
    .insert([
      { ...tarea, title: 'Lavar tablas', evidence_type: 'photo_required', min_photos: 2, order_index: 0 },
      { ...tarea, title: 'Revisar gas', evidence_type: 'none', min_photos: 1, order_index: 1 },
    ])
    .throwOnError()
  return {
    ...restaurante,
    plantilla: plantilla.id,
    cocinero: await restaurante.contratar('sin_rol', 'Luis Prado'),
  }
}

/**
 * Adds photos one at a time and waits for each to appear before sending the next. The count starts
 * from the pictures already in the dialog, so it can be called again after some are there. The
 * pictures are screenshots of the page itself, which gives a real JPEG without a fixture file.
 */
async function tomarFotos(page: Page, cuantas: number) {
  const buffer = await page.screenshot({ type: 'jpeg' })
  const fotos = page.getByRole('dialog').getByRole('img')
  const antes = await fotos.count()
  for (let n = 1; n <= cuantas; n++) {
    await page.locator('input[type=file]').setInputFiles({ name: 'a.jpg', mimeType: 'image/jpeg', buffer })
    await expect(fotos).toHaveCount(antes + n)
  }
}

test('what a bad line loses of a checklist is sent again, and counts once', async ({ page }) => {
  const { backend, sitio, sucursal, plantilla, cocinero, entrar } = await abrirConPlantilla()
  const linea = await abrirLinea()
  const { data: asignacion } = await backend
    .from('checklist_assignments')
    .insert({ branch_id: sucursal, template_id: plantilla, assigned_to: cocinero.id, due_date: hoy() })
    .select('id')
    .single()
    .throwOnError()
  await entrar(page, cocinero.correo, linea.hacia(sitio))
  await page.getByRole('button', { name: /Apertura de cocina/ }).click()
  await tomarFotos(page, 1)
  // One photo of the two required: the task must be held back with a message.
  await page.getByRole('button', { name: 'Completar y Siguiente' }).click()
  await expect(page.getByText('Se requieren al menos 2 foto(s)')).toBeVisible()
  const vacia = { name: 'a.jpg', mimeType: 'image/jpeg', buffer: Buffer.alloc(0) }
  // An empty file must be turned down and not counted; the valid photo after it is what brings the
  // task to two.
  await page.locator('input[type=file]').setInputFiles(vacia)
  await expect(page.getByText('La foto salió vacía')).toBeVisible()
  await tomarFotos(page, 1)

  // The second photo does not get through.
  let subidas = 0
  // Counts the uploads and aborts just the second, so one photo is stored and the other is not.
  // Later uploads pass, which lets the retry work.
  await page.route('**/storage/v1/object/checklist-evidence/**', (ruta) =>
    ++subidas === 2 ? ruta.abort() : ruta.continue(),
  )
  await page.getByRole('button', { name: 'Completar y Siguiente' }).click()
  await expect(page.getByText('Error al subir las fotos')).toBeVisible()
  await page.getByRole('button', { name: 'Cerrar', exact: true }).first().click()
  await page.getByRole('button', { name: 'Salir' }).click()
  await page.getByRole('button', { name: /Apertura de cocina/ }).click()
  const dialogo = page.getByRole('dialog')
  // Nothing was recorded as done, yet the photo that got through is still there after leaving and
  // reopening. One more is enough to reach two, without taking both again.
  await expect(dialogo).toContainText('0/2 tareas')
  await expect(dialogo).toContainText('Fotos (1/3)')
  await tomarFotos(page, 1)
  await page.getByRole('button', { name: 'Completar y Siguiente' }).click()
  await expect(dialogo).toContainText('Tarea 2 de 2')

  // The checklist cannot be ended at first, and the answer of its last task gets lost.
  await page.route('**/rest/v1/checklist_assignments?*', (ruta) =>
    ruta.request().method() === 'PATCH' ? ruta.fulfill({ status: 500, json: {} }) : ruta.continue(),
  )
  // In this mode the request is carried out but its answer does not reach the page, which
  // therefore reports an error for a task that is already stored.
  linea.poner('pierdeRespuesta', /checklist_task_completions/)
  const finalizar = page.getByRole('button', { name: 'Finalizar Checklist' })
  await finalizar.click()
  await expect(page.getByText('Error al guardar la tarea')).toBeVisible()
  linea.poner('pasa')
  // Sends the last task a second time, now with its answer. The task counts as done, but the PATCH
  // that ends the checklist still gets the 500 from the route.
  await finalizar.click()
  await expect(page.getByText('No se pudo finalizar el checklist')).toBeVisible()
  await expect(dialogo).toContainText('2/2 tareas')
  // The pattern must be the same string as in the route call, or the handler would stay in place.
  await page.unroute('**/rest/v1/checklist_assignments?*')
  await finalizar.click()
  await expect(page.getByText('¡Checklist completado!')).toBeVisible()
  await expect(page.getByText('¡Todo listo!')).toBeVisible()

  const { data: hechas } = await backend
    .from('checklist_task_completions')
    .select('checklist_evidence_photos(photo_url)')
    .eq('assignment_id', asignacion.id)
    .order('completed_at')
    .throwOnError()
  // One element per completion, in the order they were done: two photos for the first task, none
  // for the second. A task stored twice by the retry would add a third element.
  expect(hechas.map((hecha) => hecha.checklist_evidence_photos.length)).toEqual([2, 0])
  await linea.cerrar()
})

test('whoever taps on too soon leaves no photo behind and no rejection unread', async ({ page }) => {
  const { backend, sitio, sucursal, plantilla, cocinero, entrar } = await abrirConPlantilla({
    conAprobacion: true,
  })
  const linea = await abrirLinea()
  const { data: asignacion } = await backend
    .from('checklist_assignments')
    .insert({ branch_id: sucursal, template_id: plantilla, assigned_to: cocinero.id, due_date: hoy() })
    .select('id')
    .single()
    .throwOnError()
  // A cheap phone takes its time to make a photo smaller.
  await page.addInitScript(`
    const leer = createImageBitmap
    createImageBitmap = async (imagen) => {
      await new Promise((seguir) => setTimeout(seguir, 1500))
      return leer(imagen)
    }`)
  // Init scripts act on pages loaded after they are added, so the slowed createImageBitmap has to
  // be registered before signing in.
  await entrar(page, cocinero.correo, linea.hacia(sitio))
  // Limited to the main area, so that a button of the same name elsewhere on the page does not
  // make the match ambiguous.
  const tarjeta = page.getByRole('main').getByRole('button', { name: /Apertura de cocina/ })
  await tarjeta.click()
  await tomarFotos(page, 2)
  const buffer = await page.screenshot({ type: 'jpeg' })
  // Unlike in tomarFotos, nothing waits for this third photo to appear. The next press comes while
  // it is still being made smaller, for which the script adds 1.5 seconds.
  await page.locator('input[type=file]').setInputFiles({ name: 'a.jpg', mimeType: 'image/jpeg', buffer })
  await page.getByRole('button', { name: 'Completar y Siguiente' }).click()
  await expect(page.getByRole('dialog')).toContainText('Tarea 2 de 2')

  linea.poner('pierdeRespuesta', /checklist_assignments/)
  const finalizar = page.getByRole('button', { name: 'Finalizar Checklist' })
  // The checklist is sent in for approval, but the page is not told and believes that it failed.
  await finalizar.click()
  await expect(page.getByText('No se pudo finalizar el checklist')).toBeVisible()
  // The supervisor's rejection, written directly. The filter on 'pending_approval' together with
  // single() makes this throw unless the unanswered request really took effect.
  await backend
    .from('checklist_assignments')
    .update({ status: 'rejected', notes: 'Falta limpiar' })
    .eq('id', asignacion.id)
    .eq('status', 'pending_approval')
    .select('id')
    .single()
    .throwOnError()
  linea.poner('pasa')
  // The cook repeats what seemed to fail. That must not put the checklist back to waiting for
  // approval, or the rejection would be gone before being read.
  await finalizar.click()
  await expect(tarjeta).toContainText('Rechazado: Falta limpiar')

  const { data: hechas } = await backend
    .from('checklist_task_completions')
    .select('checklist_evidence_photos(photo_url)')
    .eq('assignment_id', asignacion.id)
    .order('completed_at')
    .throwOnError()
  // Three photos for the first task: the one still in preparation when the button was pressed was
  // waited for and saved with the other two.
  expect(hechas.map((hecha) => hecha.checklist_evidence_photos.length)).toEqual([3, 0])
  await linea.cerrar()
})

test('a repeating checklist is given today, sent in with a problem, and sent back', async ({ browser }) => {
  const { cocinero, contratar, entrar } = await abrirConPlantilla({ conAprobacion: true, enVivo: true })
  // browser.newPage opens a separate context for each page, so the administrator and the cook can
  // be signed in at the same time.
  const [deAdmin, deCocinero] = await Promise.all([browser.newPage(), browser.newPage()])
  await entrar(deAdmin, (await contratar('admin', 'Ana López')).correo)
  await deAdmin.goto(new URL('/pos/checklists?tab=assignments', deAdmin.url()).href)
  await deAdmin.getByRole('button', { name: 'Nueva Asignación' }).click()
  await deAdmin.getByLabel('Plantilla de Checklist').click()
  await deAdmin.getByRole('option', { name: 'Apertura de cocina' }).click()
  await deAdmin.getByLabel('Asignar a').click()
  await deAdmin.getByRole('option', { name: 'Luis Prado' }).click()
  const dia = new Intl.DateTimeFormat('es', { weekday: 'long', timeZone }).format(new Date())
  // Choosing the current weekday makes the repeating checklist due today. The name is taken in the
  // branch's zone for the same reason as in hoy, and the pattern ignores case because the button
  // may capitalise it.
  await deAdmin.getByRole('button', { name: new RegExp(`^${dia}$`, 'i') }).click()
  await deAdmin.getByRole('button', { name: 'Asignar', exact: true }).click()
  await expect(deAdmin.getByText('Checklist asignado correctamente')).toBeVisible()

  await entrar(deCocinero, cocinero.correo)
  const tarjeta = deCocinero.getByRole('main').getByRole('button', { name: /Apertura de cocina/ })
  // Exactly one card: the repetition must not hand the cook today's checklist twice.
  await expect(tarjeta).toHaveCount(1)
  await tarjeta.click()
  for (const foto of ['Foto 1', 'Foto 2']) {
    await deCocinero.getByRole('button', { name: 'Tomar Foto' }).click()
    // 'Tomar' must match exactly, because by default the name would also match 'Tomar Foto'.
    await deCocinero.getByRole('button', { name: 'Tomar', exact: true }).click()
    await expect(deCocinero.getByRole('img', { name: foto })).toBeVisible()
  }
  await deCocinero.getByRole('button', { name: 'Hay un problema' }).click()
  await deCocinero.getByLabel('¿Qué problema encontraste?').fill('La tabla verde está rota')
  await deCocinero.getByRole('button', { name: 'Completar y Siguiente' }).click()
  await deCocinero.getByRole('button', { name: 'Finalizar Checklist' }).click()
  await expect(deCocinero.getByText('Enviado para aprobación del supervisor')).toBeVisible()

  await deAdmin.getByRole('tab', { name: 'Por aprobar (1)' }).click()
  await expect(deAdmin.getByText('1 problema', { exact: true })).toBeVisible()
  await deAdmin.getByRole('button', { name: 'Ver Evidencia' }).click()
  const evidencia = deAdmin.getByRole('dialog')
  await expect(evidencia).toContainText('No Conforme')
  // The template asks for live photos, and both of them must carry the mark when the administrator
  // looks at them.
  await expect(evidencia.getByText('En vivo')).toHaveCount(2)
  await expect(evidencia).toContainText('La tabla verde está rota')
  await expect(evidencia).toContainText('Fotos (2):')
  const foto = evidencia.getByAltText('Foto 2')
  // An image that fails to load is still in the page with its alternative text, but its
  // naturalWidth is 0. Polling until it is not 0 shows that the stored photo can be opened. The
  // 'in' check is there for the types, as the element may not be an image.
  await expect.poll(() => foto.evaluate((img) => 'naturalWidth' in img && img.naturalWidth)).toBeTruthy()
  await deAdmin.keyboard.press('Escape')
  await deAdmin.getByRole('button', { name: 'Rechazar' }).click()
  await deAdmin.getByLabel('Motivo del rechazo').fill(' Falta limpiar ')
  await deAdmin.getByRole('dialog').getByRole('button', { name: 'Rechazar' }).click()
  await expect(deAdmin.getByText('Checklist rechazado; volverá al empleado para corregir')).toBeVisible()

  // The cook's page is not reloaded, so the rejection has to reach it by itself.
  await expect(tarjeta).toContainText('Rechazado: Falta limpiar')
  await tarjeta.click()
  // A rejected checklist starts over from its first task with nothing counted as done.
  await expect(deCocinero.getByRole('dialog')).toContainText('Tarea 1 de 2')
  await expect(deCocinero.getByRole('dialog')).toContainText('0/2 tareas')
})

test('an administrator who has not heard that a checklist is finished does not begin it again', async ({
  page,
}) => {
  const { backend, sucursal, plantilla, cocinero, contratar, entrar } = await abrirConPlantilla()
  // What is open is shown however old it is; what is done, for a while.
  const vieja = {
    branch_id: sucursal,
    template_id: plantilla,
    assigned_to: cocinero.id,
    due_date: '2020-01-01',
  }
  const { data: asignacion } = await backend
    .from('checklist_assignments')
    .insert(vieja)
    .select('id')
    .single()
    .throwOnError()
  // Two finished ones that differ only in when they were completed: now and in 2020. Just the
  // recent one may be listed, hence 'Completados (1)'.
  await backend
    .from('checklist_assignments')
    .insert(
      [new Date().toISOString(), '2020-01-01'].map((completed_at) => ({
        ...vieja,
        status: 'completed' as const,
        completed_at,
      })),
    )
    .throwOnError()
  // The feed of changes says nothing.
  await page.routeWebSocket(/realtime/, () => {})
  // The empty WebSocket handler neither connects to the server nor sends anything, so this page
  // gets no word of changes made after it has loaded.
  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  await page.goto(new URL('/pos/checklists?tab=assignments', page.url()).href)
  const iniciar = page.getByRole('button', { name: 'Iniciar' })
  await expect(iniciar).toBeVisible()
  await expect(page.getByRole('tab', { name: 'Completados (1)' })).toBeVisible()
  const suya = backend.from('checklist_assignments')
  // Finished behind the page's back, while its 'Iniciar' button is still on show.
  await suya.update({ status: 'completed' }).eq('id', asignacion.id).throwOnError()
  await iniciar.click()
  await expect(page.getByText('Error al actualizar')).toBeVisible()
  const { data } = await suya.select('status').eq('id', asignacion.id).single().throwOnError()
  // The error message alone would not be enough: the row must show that the late press did not set
  // a finished checklist back to one under way.
  expect(data.status).toBe('completed')
})
