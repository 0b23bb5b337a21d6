/** Pictures whose longer side has at least this many pixels go to the server uncropped. */
const LARGE = 648

/** Reads a picture as a data URL. Small ones are cropped to a centred square. */
export async function toBase64(file: Blob): Promise<string> {
  const address = await readAsDataUrl(file)
  const picture = new Image()
  picture.src = address
  await picture.decode()

  const { naturalWidth: width, naturalHeight: height } = picture
  const side = Math.min(width, height)
  if (width === height || Math.max(width, height) >= LARGE) return address

  const canvas = document.createElement('canvas')
  canvas.width = side
  canvas.height = side
  const context = canvas.getContext('2d')
  if (!context) return address
  // JPEG has no transparency and would show it black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, side, side)
  context.drawImage(picture, (side - width) / 2, (side - height) / 2)
  return canvas.toDataURL('image/jpeg')
}

function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error))
    reader.readAsDataURL(file)
  })
}
