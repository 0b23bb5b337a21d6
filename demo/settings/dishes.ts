/** Pictures of what can be ordered. */
export const dishes = {
  coffee: picture(
    '<path fill="#d9e4e0" d="M0 0h80v80H0z"/><path fill="#fff" d="M18 30h38v16a16 16 0 0 1-16 16h-6a16 16 0 0 1-16-16z"/><path fill="none" stroke="#fff" stroke-width="5" d="M56 35h6a7 7 0 0 1 0 14h-7"/><path fill="#6a4a35" d="M22 30h30v5H22z"/><path fill="#b8c9c4" d="M12 66h50v4H12z"/>',
  ),
  fruit: picture(
    '<path fill="#e3e6d6" d="M0 0h80v80H0z"/><circle cx="30" cy="36" r="13" fill="#c8553d"/><circle cx="50" cy="34" r="13" fill="#e6a23c"/><circle cx="41" cy="26" r="10" fill="#7d9f4f"/><path fill="#b98b5e" d="M12 42h56l-9 24H21z"/><path fill="#a17548" d="M12 42h56l-2 5H14z"/>',
  ),
  lunch: picture(
    '<path fill="#eadfce" d="M0 0h80v80H0z"/><circle cx="40" cy="41" r="30" fill="#fff"/><path fill="#d9a55c" d="M20 44l20-18 20 18z"/><path fill="#79a35a" d="M19 45h42v4H19z"/><path fill="#c86f52" d="M21 49h38v4H21z"/><path fill="#d9a55c" d="M20 53h40v6H20z"/>',
  ),
}

/**
 * A function declaration is hoisted, so `dishes` can call it above while the module loads. As a
 * `const` arrow function it would not be initialised yet, and the import would fail.
 */
function picture(shapes: string) {
  // Shapes are drawn on a grid of 80 by 80 units and shown at 480 pixels, so one unit is 6 pixels.
  // The `xmlns` is required because an SVG used as an image is parsed as a document of its own.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="480" viewBox="0 0 80 80">${shapes}</svg>`
  // The encoding is needed for the colours above all: a bare `#`, as in `#fff`, would start the
  // URL's fragment and cut the picture off there.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
